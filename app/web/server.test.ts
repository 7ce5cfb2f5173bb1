import { connect } from "node:net";
import { text } from "node:stream/consumers";
import { expect, test } from "vitest";
import { inHome, listen, put } from "../testing.ts";
import { createWebServer } from "./server.ts";

put(inHome("site/index.html"), "entry");

/** Sends the line as it stands, which `fetch` would not, and returns the answer's status. */
async function statusFor(port: number, line: string): Promise<number> {
  const socket = connect(port, "127.0.0.1");
  socket.write(`${line} HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\n\r\n`);
  return Number((await text(socket)).split(" ")[1]);
}

test.each([
  ["GET /?view=home", 200],
  ["GET //", 400],
  ["GET /\\", 400],
  ["GET //host:port/", 400],
  ["GET http://[/", 400],
  ["GET /%00", 404],
  ["GET /%", 404],
  ["OPTIONS *", 404],
  ["NONSENSE", 400],
])("answers %s with %i and goes on serving", async (line, status) => {
  const port = await listen(createWebServer(inHome("site")));
  expect(await statusFor(port, line)).toBe(status);
  expect(await statusFor(port, "GET /")).toBe(200);
});
