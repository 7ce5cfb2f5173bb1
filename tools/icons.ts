/**
 * `npm run icons`: draws the window's icons from `app/icon.svg`, in the three formats that systems
 * read, and the web build's, which browsers use when the page is installed.
 */

import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { chromium } from "playwright";
import { findBrowser } from "../app/desktop/find-browser.js";

const FOLDER = join(import.meta.dirname, "../app");

/** The picture's type code for each size, as the macOS format names them. */
const MAC_TYPES = { 16: "icp4", 32: "icp5", 64: "icp6", 128: "ic07", 256: "ic08", 512: "ic09" };
const WINDOWS_SIZES = [16, 32, 48, 256];
const WINDOW_SIZE = 256;
/** The sizes that `manifest.json` names. */
const WEB_SIZES = [192, 512];

export default async function drawIcons(): Promise<void> {
  const macSizes = Object.keys(MAC_TYPES).map(Number);
  const pictures = await drawAt([...new Set([...macSizes, ...WINDOWS_SIZES, WINDOW_SIZE])]);
  const picture = (size: number) => pictures.get(size) ?? Buffer.alloc(0);

  writeFileSync(join(FOLDER, "icon.png"), picture(WINDOW_SIZE));
  writeFileSync(join(FOLDER, "icon.ico"), packIco(WINDOWS_SIZES, picture));
  writeFileSync(join(FOLDER, "icon.icns"), packIcns(picture));

  const webFolder = join(FOLDER, "app/icons");
  mkdirSync(webFolder, { recursive: true });
  for (const size of WEB_SIZES) {
    const svg = readSource().replace("<svg", `<svg width="${size}" height="${size}"`);
    writeFileSync(join(webFolder, `icon-${size}.svg`), svg);
  }
}

const readSource = () => readFileSync(join(FOLDER, "icon.svg"), "utf8");

async function drawAt(sizes: number[]): Promise<Map<number, Buffer>> {
  const svg = readSource();
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const page = await browser.newPage();
  const pictures = new Map<number, Buffer>();
  for (const size of sizes) {
    await page.setViewportSize({ width: size, height: size });
    await page.setContent(`<style>body{margin:0}svg{display:block;width:${size}px}</style>${svg}`);
    pictures.set(size, await page.screenshot({ omitBackground: true }));
  }
  await browser.close();
  return pictures;
}

/** A header, one directory entry for each size, then the pictures. */
function packIco(sizes: number[], picture: (size: number) => Buffer): Buffer {
  const header = Buffer.alloc(6 + 16 * sizes.length);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(sizes.length, 4);
  let offset = header.length;
  for (const [index, size] of sizes.entries()) {
    const entry = 6 + 16 * index;
    // One byte holds the side; 0 stands for 256.
    header.writeUInt8(size % 256, entry);
    header.writeUInt8(size % 256, entry + 1);
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(picture(size).length, entry + 8);
    header.writeUInt32LE(offset, entry + 12);
    offset += picture(size).length;
  }
  return Buffer.concat([header, ...sizes.map(picture)]);
}

/** Blocks of a type, a length and a picture, inside one block that holds them all. */
function packIcns(picture: (size: number) => Buffer): Buffer {
  const block = (type: string, content: Buffer) => {
    const head = Buffer.from(`${type}\0\0\0\0`, "latin1");
    head.writeUInt32BE(head.length + content.length, 4);
    return Buffer.concat([head, content]);
  };
  const blocks = Object.entries(MAC_TYPES).map(([size, type]) =>
    block(type, picture(Number(size))),
  );
  return block("icns", Buffer.concat(blocks));
}
