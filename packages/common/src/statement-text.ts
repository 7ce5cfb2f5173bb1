/**
 * Decodes a statement file. UTF-16 is recognized by its byte-order mark. Anything else is read as
 * UTF-8 or, if that is invalid, as Windows-1252, which older banks write and whose accented letters
 * are rarely valid UTF-8. A UTF-8 byte-order mark stays in the text.
 */
export function readStatementText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    return readWindows1252(bytes);
  }
}

export function readWindows1252(bytes: Uint8Array): string {
  const text = new TextDecoder("windows-1252").decode(bytes);
  // Some versions of Node decode this range as Latin-1 control characters.
  return text.replace(/[\u0080-\u009F]/g, (character) => {
    return WINDOWS_CHARACTERS[character.charCodeAt(0) - 0x80] ?? character;
  });
}

const WINDOWS_CHARACTERS = "€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ";
