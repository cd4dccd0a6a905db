"""Keeps a faster-whisper model loaded and transcribes what is posted to /inference, as whisper.cpp's server does."""
import argparse
import email.parser
import email.policy
import io
import json
import threading
from http.server import BaseHTTPRequestHandler, ThreadingHTTPServer

from faster_whisper import WhisperModel


def form_fields(content_type, body):
    head = f"Content-Type: {content_type}\r\n\r\n".encode()
    form = email.parser.BytesParser(policy=email.policy.HTTP).parsebytes(head + body)
    return {part.get_param("name", header="Content-Disposition"): part.get_payload(decode=True)
            for part in form.iter_parts()}


class Handler(BaseHTTPRequestHandler):
    def do_GET(self):
        self.answer(ok=True)

    def do_POST(self):
        if self.path != "/inference":
            return self.send_error(404)
        try:
            fields = form_fields(self.headers["Content-Type"], self.rfile.read(int(self.headers["Content-Length"])))
            with self.server.turn:
                segments, _ = self.server.model.transcribe(
                    io.BytesIO(fields["file"]), language=fields.get("language", b"en").decode(),
                    temperature=float(fields.get("temperature", 0)), beam_size=1, vad_filter=True)
                text = " ".join(segment.text.strip() for segment in segments)
        except Exception as error:
            return self.answer(error=str(error) or type(error).__name__)
        self.answer(text=text)

    def answer(self, **fields):
        body = json.dumps(fields).encode()
        self.send_response(200)
        self.send_header("Content-Type", "application/json")
        self.send_header("Content-Length", str(len(body)))
        self.end_headers()
        self.wfile.write(body)


def main():
    parser = argparse.ArgumentParser(description=__doc__)
    parser.add_argument("--host", default="127.0.0.1")
    parser.add_argument("--port", type=int, default=9899)
    parser.add_argument("--model", default="auto")
    options = parser.parse_args()

    # Loaded before the port opens: any answer there counts as ready.
    model = WhisperModel("base" if options.model in ("auto", "") else options.model, device="cpu", compute_type="int8")
    server = ThreadingHTTPServer((options.host, options.port), Handler)
    server.model, server.turn = model, threading.Lock()
    server.serve_forever()


main()
