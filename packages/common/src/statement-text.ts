/**
 * The text of a statement file. Most banks write UTF-8, older ones Windows-1252, whose letters are
 * hardly ever valid UTF-8; a few write UTF-16, which begins with a mark. The mark that some put
 * before UTF-8 stays in the text.
 */
export function readStatementText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    const text = new TextDecoder("windows-1252").decode(bytes);
    // Some versions of Node leave these characters as they are in Latin-1.
    return text.replace(/[\u0080-\u009F]/g, (character) => {
      return WINDOWS_CHARACTERS[character.charCodeAt(0) - 0x80] ?? character;
    });
  }
}

const WINDOWS_CHARACTERS = "€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ";
