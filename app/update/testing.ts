/** For tests of updates: a feed on this machine, and releases made of two small files. */

import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import type { ServerResponse } from "node:http";
import { createServer, globalAgent } from "node:https";
import { makeCertificate } from "../lib/test-certificate.ts";
import { inHome, listen, put } from "../testing.ts";

export type Reply = string | Buffer | ((response: ServerResponse) => void);

export type Feed = Awaited<ReturnType<typeof startFeed>>;

const CERTIFICATE = makeCertificate();

/** When it is started, the release writes its version into `started`, beside its folder. */
export function makeRelease(folder: string, version: string): void {
  put(`${folder}/package.json`, JSON.stringify({ version }));
  put(`${folder}/main.js`, `require("fs").writeFileSync("../started", "${version}")`);
}

/** Starts a feed whose certificate this process trusts. It closes when the test finishes. */
export async function startFeed() {
  globalAgent.options.ca = CERTIFICATE.cert;
  /** What the server answers at each path, and the paths that were asked for. */
  const replies: Record<string, Reply> = {};
  const asked: string[] = [];
  const server = createServer(CERTIFICATE, ({ url = "" }, response) => {
    asked.push(url);
    const reply = replies[url];
    if (typeof reply === "function") reply(response);
    else response.writeHead(reply ? 200 : 404).end(reply);
  });

  function publish(version: string, { feed = "linux", holds = version } = {}): Buffer {
    makeRelease(inHome("next"), holds);
    const archive = execFileSync("tar", ["-czf", "-", "-C", inHome("next"), "."]);
    const sha512 = createHash("sha512").update(archive).digest("base64");
    const file = `  - url: quibra.tar.gz\n    sha512: ${sha512}\n    size: ${archive.length}`;
    replies[`/update/${feed}/latest.yml`] = `version: '${version}'\nfiles:\n${file}\n`;
    replies[`/update/${feed}/quibra.tar.gz`] = archive;
    return archive;
  }

  return { address: `https://127.0.0.1:${await listen(server)}`, replies, asked, publish };
}
