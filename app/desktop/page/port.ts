/** The page's end of the line to the host. Sent into the page as text, ahead of the page's scripts. */

export interface PortOptions {
  /** The function that the browser gives to every document; only ours may keep it. */
  binding: string;
  /** The name under which the host finds the function that takes its texts, piece by piece. */
  receiver: string;
  origin: string;
}

export interface ScriptPort {
  post(text: string): void;
  onText(listener: (text: string) => void): void;
}

/** Undefined in every document but the site's own in the top frame. */
export default function openPort(options: PortOptions): ScriptPort | undefined {
  const post: unknown = Reflect.get(globalThis, options.binding);
  Reflect.deleteProperty(globalThis, options.binding);
  if (typeof post !== "function") return undefined;
  if (window.top !== window || location.origin !== options.origin) return undefined;

  let listener: (text: string) => void = () => {};
  let pieces: string[] = [];
  const receive = (piece: string, isLast: boolean) => {
    pieces.push(piece);
    if (!isLast) return;
    const text = pieces.join("");
    pieces = [];
    listener(text);
  };
  Object.defineProperty(globalThis, options.receiver, { value: receive });
  return {
    post: (text) => post(text),
    onText(next) {
      listener = next;
    },
  };
}
