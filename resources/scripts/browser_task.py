# One task in the user's browser. Brillhaven puts "import json, re, time", TASK and HINT before this text;
# browser-harness runs it and supplies page_info, new_tab, js, wait_for_load and ensure_real_tab.

GMAIL = "https://mail.google.com/"
HACKER_NEWS = "https://news.ycombinator.com/"
TRENDING = "https://github.com/trending"
WIKIPEDIA = "https://en.wikipedia.org/wiki/"
URL = r"https?://\S+"

failures = []  # any of them ends the script with status 1, which Brillhaven reports as done in part

STORIES = """Array.from(document.querySelectorAll('tr.athing')).slice(0, %d).map((row, index) => {
  const link = row.querySelector('span.titleline a');
  return {rank: index + 1, title: link ? link.textContent.trim() : '', url: link ? link.href : ''};
})"""

REPOSITORIES = r"""Array.from(document.querySelectorAll('article.Box-row')).slice(0, %d).map((row, index) => {
  const link = row.querySelector('h2 a'), about = row.querySelector('p');
  return {rank: index + 1, name: link ? link.textContent.replace(/\s+/g, ' ').trim() : '', url: link ? link.href : '',
          desc: about ? about.textContent.trim().slice(0, 160) : ''};
})"""

LEAD = """(() => {
  const heading = document.querySelector('#firstHeading');
  const lead = document.querySelector('#mw-content-text .mw-parser-output > p');
  return {title: (heading ? heading.textContent : document.title).trim(),
          lead: lead ? lead.textContent.trim().slice(0, 600) : ''};
})()"""

REPOSITORY = """(() => {
  const about = document.querySelector('.f4.my-3, p.f4'), stars = document.querySelector('#repo-stars-counter-star');
  return {title: document.title, about: about ? about.textContent.trim().slice(0, 240) : '',
          stars: stars ? (stars.getAttribute('title') || stars.textContent).trim() : ''};
})()"""

FARES = r"""(() => {
  const text = (document.body ? document.body.innerText : '').slice(0, 18000), lower = text.toLowerCase();
  const fare = /\$\s*(\d{1,2},\d{3}|\d{2,5})/;
  const prices = [];
  for (const match of text.matchAll(new RegExp(fare, 'g'))) {
    const amount = Number(match[1].replace(',', ''));
    if (amount >= 40 && amount <= 8000 && !prices.includes(amount)) prices.push(amount);
    if (prices.length >= 24) break;
  }
  prices.sort((a, b) => a - b);
  const stops = /non[- ]?stop|direct flight|\b0 stops?/.test(lower) ? 'nonstop'
    : /\b1[- ]stop|one stop/.test(lower) ? '1 stop' : /\b2 stops?|two stops/.test(lower) ? '2+ stops' : '';
  const lines = text.split(/[\r\n]+/).map(line => line.trim()).filter(line => fare.test(line)).slice(0, 6);
  return {title: document.title.trim(), url: location.href, prices: prices.slice(0, 10),
          price: prices.length ? prices[0] : null, stops, sample: lines.join(' · ').slice(0, 320) || text.slice(0, 240)};
})()"""

SELECT_ALL = """(() => {
  const box = document.querySelector('div[role="checkbox"], span[role="checkbox"]');
  if (box) box.click();
  return !!box;
})()"""

DELETE = """(() => {
  const button = Array.from(document.querySelectorAll('div[role="button"],button'))
    .find(each => /delete|trash|discard/i.test(each.getAttribute('aria-label') || each.textContent));
  if (button) button.click();
  return !!button;
})()"""

PAGE_TEXT = r"document.title + '\n' + (document.body ? document.body.innerText : '').slice(0, 2500)"


def has(text, *phrases):
    return any(phrase in text for phrase in phrases)


def show(label, value, limit):
    text = json.dumps(value, default=str, ensure_ascii=False)[:limit]
    print(label, text.encode("utf-8", "replace").decode())  # a page's text may end in half a character


def safe_page_info():
    try:
        return page_info()
    except Exception as error:
        return {"error": str(error)}


def address_of(info):
    return info.get("url") or info.get("URL") or ""


def go(url, pause=1.1):
    print("NAV:", url)
    try:
        new_tab(url)
    except Exception:
        try:
            js("location.href = " + json.dumps(url))
        except Exception as error:
            print("NAV_ERR:", error)
            failures.append(error)
            return False
    try:
        wait_for_load()
    except Exception as error:
        print("wait_for_load:", error)
    time.sleep(pause)
    return True


def soft_scroll(steps=3, distance=420):
    for step in range(1, steps + 1):
        try:
            js("window.scrollBy(0, %d)" % distance)
        except Exception as error:
            print("scroll:", error)
            return
        time.sleep(0.45)
        print("SCROLL:%d" % step)


def open_spam(info):
    is_on_gmail = address_of(info).startswith(GMAIL)
    try:
        if is_on_gmail:
            js("location.hash = '#spam'")
            time.sleep(1.2)
        else:
            new_tab(GMAIL + "mail/u/0/#spam")
        wait_for_load()
    except Exception as error:
        print("hash_spam:" if is_on_gmail else "nav_spam:", error)


def clear_spam(info):
    print("MODE: gmail_spam_best_effort")
    try:
        open_spam(info)
        time.sleep(0.8)
        # On any other page the same two clicks would delete real mail.
        address = address_of(safe_page_info())
        if not (address.startswith(GMAIL) and "#spam" in address):
            raise RuntimeError("the spam folder is not open")
        for label, click, pause in (("select:", SELECT_ALL, 0.5), ("delete:", DELETE, 0.8)):
            try:
                js(click)
                time.sleep(pause)
            except Exception as error:
                print(label, error)
                failures.append(error)
        show("PAGE_AFTER:", safe_page_info(), 1500)
        print("RESULT: Attempted Gmail Spam clear on the open Chrome tab. Verify in Gmail — UI may require manual confirm.")
    except Exception as error:
        print("SPAM_FLOW_ERR:", error)
        failures.append(error)
        print("RESULT: Failed spam flow — ensure Chrome remote debugging and Gmail is open/logged in.")


def site_name(label, address, title):
    if "kayak" in address:
        return "Kayak"
    if "momondo" in address:
        return "Momondo"
    if "google.com/travel/flights" in address or "google flights" in title:
        return "Google Flights"
    if "google.com/search" in address:
        return "Google Search"
    return label or "Flight search"


def compare_flights():
    print("MODE: flight_compare_tour")
    visits = re.findall(r"SOURCE\s+([^:\n]+):\s*(%s)" % URL, TASK, re.I) or [("", url) for url in re.findall(URL, TASK)]
    findings = []
    for label, url in visits[:4]:
        url = url.rstrip(").,;")
        if not go(url, 2.8):
            continue  # the page that is still open has another site's fares
        soft_scroll(3, 480)
        time.sleep(1.2)
        fares = js(FARES)
        if not isinstance(fares, dict):
            fares = {"raw": str(fares)[:400]}
        address = fares.get("url") or url
        findings.append({"site": site_name(label.strip(), address.lower(), (fares.get("title") or "").lower()),
                         "url": address, "title": fares.get("title"), "prices": fares.get("prices") or [],
                         "price": fares.get("price"), "stops": fares.get("stops") or "",
                         "notes": fares.get("sample") or ""})
        show("FARES:", findings[-1], 1600)
        time.sleep(0.5)
    show("RESULT:", {"ok": True, "mode": "flight_compare_tour", "stops": len(findings), "findings": findings}, 3500)


def research_tour():
    print("MODE: multi_site_research_tour")
    findings = []
    for site, url, scroll, extraction, label, limit, rest in (
            ("Hacker News", HACKER_NEWS, (2, 380), STORIES % 5, "HN:", 2000, 0.7),
            ("GitHub Trending", TRENDING, (3, 420), REPOSITORIES % 5, "GH:", 2000, 0.7),
            ("Wikipedia", WIKIPEDIA + "Browser_automation", (2, 360), LEAD, "WIKI:", 1500, 0),
            ("browser-use/browser-use", "https://github.com/browser-use/browser-use", (2, 400), REPOSITORY,
             "BROWSER_USE_REPO:", 1200, 0)):
        if not go(url):
            continue
        soft_scroll(*scroll)
        findings.append({"site": site, "items": js(extraction)})
        show(label, findings[-1]["items"], limit)
        time.sleep(rest)
    show("RESULT:", {"ok": True, "mode": "multi_site_research_tour", "stops": len(findings), "findings": findings}, 3500)


def general_action(task):
    print("MODE: general_action")
    urls = re.findall(URL, TASK + " " + HINT)
    if urls:
        go(urls[0].rstrip(".,;"))
    elif has(task, "hacker news", "ycombinator", "news.yc"):
        go(HACKER_NEWS)
    elif has(task, "github.com/trending", "github trending"):
        go(TRENDING)
    elif "wikipedia" in task:
        go(WIKIPEDIA + "Main_Page")
    if failures:
        return  # what is open is some other page of the user's
    if has(task, "scroll", "read", "summar", "extract", "top ", "list"):
        soft_scroll(3, 400)
    show("PAGE_TEXT:", js(PAGE_TEXT), 2800)
    show("PAGE_AFTER:", safe_page_info(), 1500)
    print("RESULT: Only read the page in the live Chrome tab; nothing was clicked or typed there. See PAGE_TEXT for extract.")


def run_task():
    print("TASK:", TASK)
    if HINT:
        print("HINT:", HINT)
    try:
        ensure_real_tab()
    except Exception as error:
        print("ensure_real_tab:", error)
    info = safe_page_info()
    show("PAGE_INFO:", info, 2000)

    task = TASK.lower()
    # BrowserHarnessPolicy has the user confirm all of these tasks, and more.
    asked = re.sub(r"\b(do not|don't|dont|never|no)\b[^.!\n]{0,48}", " ", task)
    is_of_mail = "mail" in asked or re.search(r"(spam|junk)( folder)?\W*$", asked)  # no junk drawer, no spam in a blog
    if is_of_mail and has(asked, "spam", "junk") and has(asked, "delete", "clear", "empty", "remove", "trash"):
        clear_spam(info)
    elif "flight_compare" in task or all(word in task for word in ("flight", "compare", "http")) or "source kayak" in task:
        compare_flights()
    elif has(task, "research tour", "multi-site") and not re.search(URL, TASK):
        research_tour()
    else:
        general_action(task)
    print("DONE")
    if failures:
        raise SystemExit(1)


run_task()
