/** The views that the user has been to, for Back and Forward. Their parameters are not kept. */

export interface NavHistory {
  /** For every mount. The same view again, and one that was gone back or forward to, add nothing. */
  trackNav(id: string): void;
  navBack(): void;
  navFwd(): void;
}

export interface NavHistoryOptions {
  go(id: string): void;
  onChange(canGoBack: boolean, canGoForward: boolean): void;
}

export function createNavHistory({ go, onChange }: NavHistoryOptions): NavHistory {
  const back: string[] = [];
  const forward: string[] = [];
  let last: string | undefined;

  function trackNav(id: string): void {
    if (last !== undefined && last !== id) {
      back.push(last);
      forward.length = 0;
    }
    last = id;
    onChange(back.length > 0, forward.length > 0);
  }

  function step(from: string[], to: string[]): void {
    const target = from.pop();
    if (target === undefined || last === undefined) return;
    to.push(last);
    last = target;
    go(target);
  }

  return { trackNav, navBack: () => step(back, forward), navFwd: () => step(forward, back) };
}
