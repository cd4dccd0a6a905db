// The real script between a stand-in for Telegram and one for Brillhaven. MessagingGatewayServiceTest.cpp runs this, with its path.
import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, openSync, readFileSync, rmSync, writeSync } from 'node:fs'
import http from 'node:http'
import { tmpdir } from 'node:os'
import { test } from 'node:test'
import { setTimeout as sleep } from 'node:timers/promises'

const script = process.argv[2]
const token = '123:very-secret'

async function until(condition) {
    for (const end = Date.now() + 60_000; !(await condition()); await sleep(20))
        assert.ok(Date.now() < end, `never: ${condition}`)
}

async function listen(answer) {
    const server = http.createServer(async (request, response) => {
        let text = ''
        for await (const piece of request.setEncoding('utf8'))
            text += piece
        const [status, body] = await answer(request, text && JSON.parse(text))
        response.writeHead(status).end(JSON.stringify(body))
    })
    await once(server.listen(0, '127.0.0.1').unref(), 'listening')
    return server
}

/// `failures` has the statuses with which the next calls of a method are refused.
async function stage(variables, failures) {
    const urlOf = server => `http://127.0.0.1:${server.address().port}`
    let updates = [], count = 0
    const self = { asked: [], sent: [], output: '', kept: [], isBusy: false, refusals: 0, reply: text => `re: ${text}` }
    const telegram = await listen(({ url }, body) => {
        const method = url.replace(`/bot${token}/`, '')
        if (failures[method]?.length)
            return [failures[method].shift(), { ok: false, description: url, parameters: { retry_after: 0.05 } }]
        if (method === 'sendMessage')
            self.sent.push(body)
        if (method === 'getUpdates')
            updates = updates.filter(update => update.update_id >= (body.offset ?? 0))
        return [200, { ok: true, result: method === 'getUpdates' ? updates : true }]
    })
    const brillhaven = await listen(async ({ url, headers }, body) => {
        if (url === '/v1/undelivered' && headers.authorization === 'Bearer key')
            return [200, { answers: self.kept }]
        if (url === '/v1/delivered' && headers.authorization === 'Bearer key') {
            self.kept = self.kept.filter(({ id }) => id !== body.id)
            return [200, {}]
        }
        if (self.isBusy && ['/v1/status', '/v1/chat'].includes(url)) {
            ++self.refusals
            return url === '/v1/chat' ? [409, { error: 'busy' }] : [200, { busy: true }]
        }
        if (url !== '/v1/chat' || headers.authorization !== 'Bearer key')
            return [url === '/v1/health' ? 200 : 401, {}]
        if (failures.chat?.length)
            return [failures.chat.shift(), {}]
        self.asked.push(body)
        const text = await self.reply(body.text)
        if (!text)
            return [409, { error: 'stopped' }]
        const delivery = String(self.asked.length)
        self.kept.push({ id: delivery, from: body.from, chatId: body.chatId, text })
        return [200, { text, delivery }]
    })
    const free = await listen()
    const { port } = free.address()
    await new Promise(closed => free.close(closed))

    self.status = () => fetch(`http://127.0.0.1:${port}/status`).then(answer => answer.json(), () => ({}))
    self.write = (id, text, more) => updates.push({
        update_id: ++count, message: { from: { id }, chat: { id: id + 1, type: 'private' }, text, ...more },
    })
    self.start = () => {
        self.child = spawn(process.execPath, [script], { env: {
            BRILLHAVEN_GATEWAY_PORT: port, BRILLHAVEN_AUTOMATION_URL: urlOf(brillhaven), BRILLHAVEN_AUTOMATION_TOKEN: 'key',
            BRILLHAVEN_TELEGRAM_API_URL: urlOf(telegram), TELEGRAM_ENABLED: '1', TELEGRAM_BOT_TOKEN: token,
            TELEGRAM_ALLOWED_USERS: '7, 5000000000', ...variables,
        } })
        for (const output of [self.child.stdout, self.child.stderr])
            output.on('data', text => self.output += text)
    }
    self.start()
    return self
}

const withStage = (name, variables, failures, body) => test(name, async () => {
    const made = await stage(variables, failures)
    await body(made).finally(() => made.child.kill('SIGKILL'))
})
const code = milliseconds => ({ TELEGRAM_PAIRING_CODE: 'ABCD2345', TELEGRAM_PAIRING_EXPIRES_AT: Date.now() + milliseconds })

withStage('only a listed person in a private chat is heard', code(-1), {}, async ({ write, asked, sent, status }) => {
    write(8, 'a stranger')
    write(8, 'ABCD-2345')
    write(8, 'in the chat of a listed one', { chat: { id: 7, type: 'private' } })
    write(7, 'in a group', { chat: { id: -1, type: 'supergroup' } })
    write(7, 'as a channel', { sender_chat: { id: -2 } })
    write(7, 'from nobody', { from: undefined })
    write(5000000000, 'hello')
    await until(() => sent.length)
    assert.deepEqual(asked.map(({ text, from, channel }) => [text, from, channel]), [['hello', '5000000000', 'telegram']])
    assert.deepEqual(sent.map(({ chat_id, text }) => [chat_id, text]), [[5000000001, 're: hello']])
    assert.deepEqual(await status(), {
        telegram: { live: true, problem: '', pendingPairUserId: '' }, imessage: { live: false }, answering: false, brillhaven: { ok: true },
    })
})

withStage('the code names its first sender, who is not let in by that', code(300_000), {}, async ({ write, asked, sent, status }) => {
    write(8, 'ABCD-2346')
    write(9, 'ABCD-2345', { chat: { id: -1, type: 'group' } })
    write(10, ' abcd-2345')
    write(11, 'ABCD-2345')
    write(10, 'let me in')
    write(7, 'last')
    await until(() => sent.length >= 2)
    assert.equal((await status()).telegram.pendingPairUserId, '10')
    assert.deepEqual(asked.map(({ text }) => text), ['last'])
    assert.deepEqual(sent.map(({ chat_id }) => chat_id).sort(), [11, 8])
})

withStage('an answer arrives without signs for headings and bold words, but with its code as it is', {}, {}, async made => {
    const code = '`**kwargs` 2**3**4\n```\n# **a**\n```'
    made.reply = () => `## Plan\n**Two** beds ${code}`
    made.write(7, 'plan')
    await until(() => made.sent.length)
    assert.equal(made.sent[0].text, `Plan\nTwo beds ${code}`)
})

withStage('refusals are waited out, a long answer comes whole, and the token is not logged', {},
          { deleteWebhook: [502], getUpdates: [409, 429], sendMessage: [429], chat: [409] }, async made => {
    const long = `${'line\n'.repeat(700)}a${'😀'.repeat(3000)}`
    made.reply = () => long
    made.write(7, 'tell me all')
    await until(() => made.sent.map(({ text }) => text).join('') === long)
    assert.equal(made.asked.length, 1)
    assert.ok(made.sent.every(({ text }) => text.length <= 4096 && !/\p{Surrogate}/u.test(text)))
    assert.match(made.output, /another program polls/)
    assert.doesNotMatch(made.output, /very-secret|tell me/)
})

withStage('a new one goes on with the messages that waited, and not again with the one it was at', {}, {}, async made => {
    made.reply = text => text === 'first' ? new Promise(() => {}) : text
    made.write(7, 'first')
    made.write(7, 'second')
    await until(async () => made.asked.length && (await made.status()).answering)
    await sleep(100)
    made.child.stdin.end()
    await until(() => made.child.exitCode === 0)
    made.start()
    await until(() => made.sent.length)
    assert.deepEqual(made.asked.map(({ text }) => text), ['first', 'second'])
})

withStage('what waits for a busy program is not lost with its gateway', {}, {}, async made => {
    made.isBusy = true
    made.write(7, 'hello')
    await until(() => made.refusals)
    made.child.kill('SIGKILL')
    await once(made.child, 'exit')
    made.isBusy = false
    made.start()
    await until(() => made.sent.length)
    assert.deepEqual(made.asked.map(({ text }) => text), ['hello'])
})

withStage('an answer that came too late for the last one is sent by the next, but only to who is still listed', {}, {}, async made => {
    let answer
    made.reply = text => text === 'first' ? new Promise(resolve => answer = resolve) : text === 'never' ? '' : text
    made.write(7, 'first')
    await until(() => answer)
    made.child.kill('SIGKILL')
    await once(made.child, 'exit')
    answer('late')
    await until(() => made.kept.length)
    made.kept.push({ id: 'x', from: '8', chatId: '9', text: 'secret' })
    made.start()
    made.write(7, 'never')
    made.write(7, 'second')
    await until(() => made.sent.length === 3)
    assert.deepEqual(made.sent.map(({ chat_id, text }) => [chat_id, text]), [[8, 'late'], [8, 'Stopped on the computer.'], [8, 'second']])
    await until(() => made.kept.length === 1)
    assert.deepEqual(made.asked.map(({ text }) => text), ['first', 'never', 'second'])
})

test('a full log begins anew', async () => {
    const folder = mkdtempSync(`${tmpdir()}/gateway-`)
    const log = openSync(`${folder}/log`, 'a')
    writeSync(log, Buffer.alloc(3_000_000, 'old\n'))
    const child = spawn(process.execPath, [script], { env: { BRILLHAVEN_GATEWAY_PORT: '0' }, stdio: ['pipe', log] })
    await until(() => /^\S+ Listening/.test(readFileSync(`${folder}/log`, 'utf8'))).finally(() => {
        child.kill('SIGKILL')
        rmSync(folder, { recursive: true })
    })
})
