// Brings messages from Telegram to Brillhaven's automation API, and the answers back. Runs on Node 18.
// Telegram's addresses hold the bot's token: no address and no error object is ever logged, nor what anybody wrote.
import { createHash, timingSafeEqual } from 'node:crypto'
import { fstatSync, ftruncateSync, readFileSync } from 'node:fs'
import http from 'node:http'
import { homedir } from 'node:os'
import { setTimeout as sleep } from 'node:timers/promises'

const env = process.env
const host = env.BRILLHAVEN_GATEWAY_HOST || '127.0.0.1'
const port = Number(env.BRILLHAVEN_GATEWAY_PORT || 9988)
const automationURL = env.BRILLHAVEN_AUTOMATION_URL || 'http://127.0.0.1:19877'
const telegramURL = env.BRILLHAVEN_TELEGRAM_API_URL || 'https://api.telegram.org'
const botToken = env.TELEGRAM_ENABLED === '1' ? env.TELEGRAM_BOT_TOKEN : ''

const longestMessage = 4096
const longPollSeconds = 30
const longestWaitForTurn = 10 * 60_000
const fullLog = 2 * 1024 * 1024

/// A full log begins anew: without a network there is a complaint every half minute, for as long as the gateway runs.
function stamped(line, descriptor) {
    if (fstatSync(descriptor).size >= fullLog)
        ftruncateSync(descriptor)
    return `${new Date().toISOString()} ${line}`
}

const log = line => console.log(stamped(line, 1))
const complain = line => console.error(stamped(line, 2))

// Who gets in

/// A "*" means nobody.
function parseAllowlist(raw = '') {
    const tokens = raw.split(/[,\s]+/)
    const ids = tokens.includes('*') ? [] : tokens.filter(token => /^[+-]?\d+$/.test(token))
    return new Set(ids.map(id => String(BigInt(id))))
}

const allowedUsers = parseAllowlist(env.TELEGRAM_ALLOWED_USERS)
const normalizedCode = text => text.toUpperCase().replace(/[^\p{L}\p{N}]/gu, '')
const digest = text => createHash('sha256').update(text).digest()

const pairing = {
    code: normalizedCode(env.TELEGRAM_PAIRING_CODE ?? ''),
    expiresAt: Number(env.TELEGRAM_PAIRING_EXPIRES_AT),
    userId: '',

    isOpen() {
        return this.code !== '' && Date.now() <= this.expiresAt
    },

    /// The first sender keeps the code, so the user who is shown for confirmation never changes under the pointer.
    claim(userId, text) {
        if (!this.isOpen() || (this.userId && this.userId !== userId))
            return false
        if (!timingSafeEqual(digest(normalizedCode(text.replace(/^\/start\b/, ''))), digest(this.code)))
            return false
        this.userId = userId
        return true
    },
}

/// The id of a person who writes to the bot alone. With `sender_chat`, `from` is made up.
function personOf({ from, chat, sender_chat }) {
    const isPerson = chat?.type === 'private' && !sender_chat && Number.isSafeInteger(from?.id) && !from.is_bot
    return isPerson ? String(from.id) : null
}

// Brillhaven

function automationToken() {
    const file = `${env.XDG_DATA_HOME || `${homedir()}/.local/share`}/Brillhaven/automation.token`
    try {
        return env.BRILLHAVEN_AUTOMATION_TOKEN?.trim() || readFileSync(file, 'utf8').trim()
    } catch {
        return ''
    }
}

/// Status 0 if there is no answer. Not `fetch`, which gives up after five minutes.
function callBrillhaven(path, { body, timeout } = {}) {
    return new Promise(resolve => {
        const fail = () => resolve({ status: 0 })
        const headers = path !== '/v1/health' && { 'Content-Type': 'application/json', Authorization: `Bearer ${automationToken()}` }
        const options = { method: body ? 'POST' : 'GET', headers, timeout, agent: false }
        const request = http.request(automationURL + path, options, async response => {
            try {
                let text = ''
                for await (const piece of response.setEncoding('utf8'))
                    text += piece
                resolve({ status: response.statusCode, answer: JSON.parse(text) })
            } catch {
                fail()
            }
        })
        request.on('error', fail).on('timeout', () => request.destroy())
        request.end(body && JSON.stringify(body))
    })
}

/// Until when the message that is next may wait for Brillhaven.
let deadline = 0

/// The waiting is done while Telegram still has the message, so that a gateway that dies meanwhile loses nothing.
async function waitWhileBusy() {
    deadline = Date.now() + longestWaitForTurn
    while ((await callBrillhaven('/v1/status', { timeout: 5000 })).answer?.busy && Date.now() < deadline)
        await sleep(1000)
}

/// What to tell the sender; nothing for one who is refused. Only "busy" is tried again: somebody was quicker.
/// With `delivery` Brillhaven keeps the answer until it is reported as sent.
async function ask(body) {
    for (;;) {
        const { status, answer } = await callBrillhaven('/v1/chat', { body })
        if (status === 200)
            return { text: String(answer.text || answer.spoken || 'Brillhaven gave no answer.'), delivery: answer.delivery }
        if (answer?.error === 'stopped')
            return { text: 'Stopped on the computer.', delivery: answer.delivery }
        if (status !== 409) {
            complain(`Brillhaven did not take a message (status ${status})`)
            return { text: status === 403 ? '' : 'Brillhaven did not answer. Please try again.' }
        }
        if (Date.now() > deadline)
            return { text: 'Brillhaven is busy. Please try again later.' }
        await sleep(1000)
    }
}

// Telegram

let isTelegramLive = false
let telegramProblem = ''

/// Status 0 if there is no answer.
async function callTelegram(method, body = {}) {
    try {
        const response = await fetch(`${telegramURL}/bot${botToken}/${method}`, {
            method: 'POST',
            headers: { 'Content-Type': 'application/json' },
            body: JSON.stringify(body),
            redirect: 'error',
            signal: AbortSignal.timeout(((body.timeout ?? 0) + 20) * 1000),
        })
        const { ok, result, parameters } = await response.json()
        return { ok: ok === true, status: response.status, result, retryAfter: Number(parameters?.retry_after) || 0 }
    } catch {
        return { ok: false, status: 0, retryAfter: 0 }
    }
}

function pauseAfter(failure, failures) {
    return sleep(1000 * (failure.retryAfter || Math.min(2 ** (failures - 1), 30)))
}

/// Telegram would show the signs for headings and bold words. Code keeps its own.
function withoutMarkup(text) {
    const parts = text.split(/(```[^]*?(?:```|$)|`[^`\n]*`)/)
    return parts.map((part, index) => index % 2 ? part : part
        .replace(/^#{1,6} +/gm, '')
        .replace(/(?<![\p{L}\p{N}*])\*\*(?=[^\s*])(.+?)(?<=[^\s*])\*\*(?![\p{L}\p{N}*])/gu, '$1')).join('')
}

/// Cut at a line break or a blank where there is one, and never inside a character.
function piecesOf(text) {
    const pieces = []
    while (text.length > longestMessage) {
        const gaps = ['\n', ' '].map(gap => text.lastIndexOf(gap, longestMessage - 1) + 1)
        const hardEnd = longestMessage - (text.codePointAt(longestMessage - 1) > 0xffff ? 1 : 0)
        const end = gaps.find(gap => gap > longestMessage / 2) ?? hardEnd
        pieces.push(text.slice(0, end))
        text = text.slice(end)
    }
    return [...pieces, text].filter(piece => piece.trim())
}

/// False if it is worth another try later.
async function send(chatId, text) {
    for (const piece of piecesOf(withoutMarkup(text))) {
        for (let tries = 1; ; ++tries) {
            // For a preview Telegram would fetch any address that a file or page has talked the assistant into writing.
            const sent = await callTelegram('sendMessage', { chat_id: chatId, text: piece, disable_web_page_preview: true })
            if (sent.ok)
                break
            complain(`Telegram did not take an answer (status ${sent.status})`)
            if (!(sent.status === 0 || sent.status === 429 || sent.status >= 500))
                return true
            if (tries === 6)
                return false
            await pauseAfter(sent, tries)
        }
    }
    return true
}

async function deliver(chatId, { text, delivery }) {
    if (await send(chatId, text) && delivery)
        await callBrillhaven('/v1/delivered', { body: { id: delivery } })
}

/// Those that an earlier gateway had not sent when it died, or that Telegram could not take.
async function deliverKeptAnswers() {
    const { answer } = await callBrillhaven('/v1/undelivered', { timeout: 5000 })
    for (const { id, from, chatId, text } of answer?.answers ?? []) {
        if (allowedUsers.has(from))
            await deliver(Number(chatId), { text, delivery: id })
    }
}

function whileTyping(chatId, work) {
    const showTyping = () => callTelegram('sendChatAction', { chat_id: chatId, action: 'typing' })
    const typing = setInterval(showTyping, 4500)
    showTyping()
    return work.finally(() => clearInterval(typing))
}

async function answer(from, chatId, text) {
    if (!text.trim())
        return send(chatId, 'I can only read text.')
    await deliver(chatId, await whileTyping(chatId, ask({
        text, from, channel: 'telegram', service: 'telegram', chatKind: 'dm', downgraded: false, chatId: String(chatId),
        reportsDelivery: true,
    })))
}

let turns = Promise.resolve()
let isAnswering = false

async function takeTurn(from, chatId, text) {
    isAnswering = true
    await answer(from, chatId, text).catch(() => complain('A message was lost'))
    isAnswering = false
}

function receive(message) {
    const from = personOf(message ?? {})
    if (!from)
        return
    const text = typeof message.text === 'string' ? message.text : ''
    if (pairing.claim(from, text))
        send(message.chat.id, 'Code received. Confirm it in Brillhaven.')
    else if (allowedUsers.has(from))
        turns = takeTurn(from, message.chat.id, text)
}

/// Telegram forgets an update only at the next request. That is sent when its turn begins, so a restart loses none that
/// waits, and runs none twice.
async function pollTelegram() {
    let offset
    let next = null
    let failures = 0
    for (;;) {
        const began = Date.now()
        const timeout = isTelegramLive && !next ? longPollSeconds : 0
        let polled = isTelegramLive ? { ok: true } : await callTelegram('deleteWebhook')
        if (polled.ok)
            polled = await callTelegram('getUpdates', { offset, timeout, allowed_updates: ['message'] })
        if (!polled.ok || !Array.isArray(polled.result)) {
            isTelegramLive = false
            const hint = { 0: 'no answer', 401: 'wrong token', 404: 'wrong token', 409: 'another program polls this bot' }
            telegramProblem = hint[polled.status] ?? `status ${polled.status}`
            complain(`Telegram is not live: ${telegramProblem}`)
            await pauseAfter(polled, ++failures)
            continue
        }
        if (!isTelegramLive)
            log('Telegram is live')
        isTelegramLive = true
        telegramProblem = ''
        // A second poller lets the short requests through, and ends only the long ones.
        if (timeout > 0)
            failures = 0
        if (next)
            receive(next.message)
        else if (!isAnswering)
            await deliverKeptAnswers()
        const waiting = polled.result.filter(update => Number.isSafeInteger(update?.update_id))
        next = waiting.sort((one, other) => one.update_id - other.update_id)[0] ?? null
        if (next) {
            await turns
            if (allowedUsers.has(personOf(next.message ?? {}))) {
                await whileTyping(next.message.chat.id, waitWhileBusy())
                await deliverKeptAnswers()
            }
            offset = next.update_id + 1
        } else if (timeout > 0 && Date.now() - began < 500) { // a server that does not wait
            await sleep(500)
        }
    }
}

// Health and status

async function serve(request, response) {
    const reply = (status, body) => {
        response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body))
    }
    if (request.headers.origin || ![host, 'localhost'].some(name => request.headers.host === `${name}:${port}`))
        return reply(403, { error: 'forbidden' })
    if (request.method !== 'GET' || !['/health', '/status'].includes(request.url))
        return reply(404, { error: 'not found' })
    if (request.url === '/health')
        return reply(200, { ok: true })
    const { status } = await callBrillhaven('/v1/health', { timeout: 1000 })
    reply(200, {
        telegram: { live: isTelegramLive, problem: telegramProblem, pendingPairUserId: pairing.isOpen() ? pairing.userId : '' },
        imessage: { live: false },
        answering: isAnswering,
        brillhaven: { ok: status === 200 },
    })
}

process.on('uncaughtException', error => {
    complain(`The gateway ends: ${error?.code ?? error?.name}`)
    process.exit(1)
})

// Brillhaven holds the other end of the input, which closes however it ends.
const input = fstatSync(0)
if (input.isFIFO() || input.isSocket())
    process.stdin.on('close', () => process.exit(0)).resume()

http.createServer(serve).listen(port, host, () => {
    log(`Listening on ${host}:${port}`)
    if (env.IMESSAGE_ENABLED === '1')
        complain('iMessage exists on Apple systems only')
    if (botToken)
        pollTelegram()
})
