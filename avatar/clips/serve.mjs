// serve.mjs: has a browser run clips.js of the present folder, and keeps the pictures that it sends.
import { spawn } from 'node:child_process'
import { createReadStream, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { basename } from 'node:path'
import { text } from 'node:stream/consumers'

let browser
const server = createServer((request, answer) => {
  const name = basename(request.url)
  if (name === 'end') {
    browser.kill()
    browser.on('exit', () => process.exit())
  } else if (request.method === 'PUT') {
    text(request).then(base64 => answer.end(writeFileSync(name, base64, 'base64')))
  } else if (name === '') {
    answer.end('<!doctype html><script src="clips.js"></script>')
  } else {
    createReadStream(name).on('error', () => answer.writeHead(404).end()).pipe(answer)
  }
}).listen(0, '127.0.0.1', () => {
  browser = spawn('chromium', ['--headless', '--no-sandbox', '--enable-unsafe-swiftshader', '--user-data-dir=profile', '--password-store=basic',
    '--remote-debugging-port=0', `http://127.0.0.1:${server.address().port}/`], { stdio: 'ignore' })
})
