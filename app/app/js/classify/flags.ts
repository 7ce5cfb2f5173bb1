/**
 * Switches for what is not ready for everyone; they hold until the page is reloaded. Turn one on at
 * the console: `Quib.setFlag("ner_enrichment", true)`.
 */

export const FLAGS = Object.seal({
  /** Tells how many kinds of recurring charges were found before an import. */
  verbose_soft_match: false,
  /** Lets a language model look for people and companies in what was imported. */
  ner_enrichment: false,
});

globalThis.Quib ??= {};
Object.assign(globalThis.Quib, { isFlagOn, allFlags, setFlag });

export function isFlagOn(name: string): boolean {
  return isFlag(name) && FLAGS[name];
}

export function allFlags(): typeof FLAGS {
  return { ...FLAGS };
}

/** Only `true` turns a flag on. Gives the flag's new value. */
export function setFlag(name: string, value: unknown): boolean {
  if (!isFlag(name)) throw new Error(`[flags] unknown flag: ${name}`);
  FLAGS[name] = value === true;
  return FLAGS[name];
}

function isFlag(name: string): name is keyof typeof FLAGS {
  return Object.hasOwn(FLAGS, name);
}
