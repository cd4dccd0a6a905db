"""A language model and Telegram, on the loopback interface."""
import json
import threading
import time
from http.server import BaseHTTPRequestHandler, ThreadingHTTPServer


class Server(ThreadingHTTPServer):
    def __init__(self):
        super().__init__(("127.0.0.1", 0), Handler)
        self.url = f"http://127.0.0.1:{self.server_port}"
        threading.Thread(target=self.serve_forever, daemon=True).start()


class Handler(BaseHTTPRequestHandler):
    def do_POST(self):
        body = json.loads(self.rfile.read(int(self.headers["Content-Length"] or 0)) or "{}")
        status, kind, content = self.server.answer(self, body)
        try:
            self.send_response(status)
            self.send_header("Content-Type", kind)
            self.end_headers()
            self.wfile.write(content.encode())
        except ConnectionError:
            pass  # the program has ended

    do_GET = do_HEAD = do_POST

    def log_message(self, *_):
        pass


def as_json(value, status=200):
    return status, "application/json", json.dumps(value)


class Brain(Server):
    """Gives the replies of `script` in turn, and only for the right key. Asked to judge work, it lets it pass."""

    def __init__(self, key):
        self.key, self.script, self.requests = key, [], []
        self.may_answer = threading.Event()
        self.may_answer.set()
        super().__init__()

    def will_say(self, text):
        self.script.append({"content": text})

    def will_call(self, tool, **arguments):
        self.will_call_all((tool, arguments))

    def will_call_all(self, *calls):
        """In one answer."""
        self.script.append({"tool_calls": [
            {"index": index, "id": f"call-{index}", "type": "function",
             "function": {"name": tool, "arguments": json.dumps(arguments)}}
            for index, (tool, arguments) in enumerate(calls)]})

    def will_hang(self):
        self.script.append(None)

    def last_read(self):
        return self.requests[-1]["messages"][-1]["content"]

    def answer(self, request, body):
        if "messages" not in body:
            return as_json({"data": [{"id": "scripted"}]})
        if request.headers["Authorization"] != f"Bearer {self.key}":
            return as_json({"error": {"message": "Wrong key."}}, 401)
        if "tools" not in body and '"grade"' in body["messages"][0]["content"]:
            reply = {"content": '{"grade": "pass", "summary": "Looks right.", "findings": []}'}
        else:
            self.requests.append(body)
            self.may_answer.wait()
            reply = self.script.pop(0) if self.script else {"content": "The script has ended."}
        if reply is None:
            time.sleep(900)
        end = "tool_calls" if "tool_calls" in reply else "stop"
        if not body.get("stream"):
            return as_json({"choices": [{"message": reply, "finish_reason": end}]})
        events = [json.dumps({"choices": [choice]}) for choice in ({"delta": reply}, {"delta": {}, "finish_reason": end})]
        return 200, "text/event-stream", "".join(f"data: {event}\n\n" for event in [*events, "[DONE]"])


class Telegram(Server):
    def __init__(self, token):
        self.token, self.updates, self.confirmed, self.sent, self.news = token, [], 0, [], threading.Condition()
        super().__init__()

    def write(self, user, text):
        with self.news:
            message = {"from": {"id": user}, "chat": {"id": user, "type": "private"}, "text": text}
            self.updates.append({"update_id": len(self.updates), "message": message})
            self.news.notify_all()

    def answer(self, request, body):
        _, bot, method = request.path.split("/")
        if bot != f"bot{self.token}":
            return as_json({"ok": False}, 401)
        if method == "sendMessage":
            self.sent.append((body["chat_id"], body["text"]))
        if method != "getUpdates":
            return as_json({"ok": True})
        with self.news:
            self.confirmed = body.get("offset", self.confirmed)  # and forgotten
            fresh = self.news.wait_for(lambda: self.updates[self.confirmed:], body["timeout"])
        return as_json({"ok": True, "result": fresh})
