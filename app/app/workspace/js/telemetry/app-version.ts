/** Returns the version that the build wrote into the page's head. */
export function appVersion(): string {
  const meta = document.querySelector<HTMLMetaElement>('meta[name="version"]');
  return meta?.content || "unknown";
}
