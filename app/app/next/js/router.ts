/** The page address's fragment as the whole of the route: `#/view?key=value&…`. */

export interface Route {
  view: string;
  params: Record<string, string>;
}

export interface Router {
  /** Navigates; going to where the page already is reports the route again at once. */
  go(view: string, params?: Record<string, string>): void;
  /** Goes on from a route that only leads elsewhere, which the browser's Back then passes over. */
  redirect(view: string, params?: Record<string, string>): void;
  current(): Route;
  /** Reports the present route, and from then on every change of it. */
  start(): void;
}

export interface RouterOptions {
  /** The ids of the views that can be reached. */
  routes: readonly string[];
  /** The view of a fragment that names none of them. */
  fallback?: string;
  onChange(route: Route): void;
}

export function createRouter({ routes, fallback = "home", onChange }: RouterOptions): Router {
  const current = () => {
    const { view, params } = parseFragment(location.hash);
    return { view: routes.includes(view) ? view : fallback, params };
  };
  const report = () => onChange(current());

  return {
    current,
    go(view, params = {}) {
      const target = buildFragment(view, params);
      if (location.hash === target) report();
      else location.hash = target;
    },
    redirect: (view, params = {}) => location.replace(buildFragment(view, params)),
    start() {
      addEventListener("hashchange", report);
      report();
    },
  };
}

/** What follows the view after a further slash is the view's own to read, as in `#family/<thread>`. */
function parseFragment(fragment: string): Route {
  const [path = "", query = ""] = fragment.replace(/^#?\/?/, "").split("?");
  const [view = ""] = path.split("/");
  const pairs = query.split("&").map((piece) => {
    const [key = "", value = ""] = piece.split("=");
    return [decode(key), decode(value)] as const;
  });
  return { view, params: Object.fromEntries(pairs.filter(([key]) => key !== "")) };
}

function buildFragment(view: string, params: Record<string, string>): string {
  const pairs = Object.entries(params).map((pair) => pair.map(encodeURIComponent).join("="));
  return `#/${view}${pairs.length > 0 ? `?${pairs.join("&")}` : ""}`;
}

/** A malformed escape, as in "100%", leaves the text as it is. */
function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
