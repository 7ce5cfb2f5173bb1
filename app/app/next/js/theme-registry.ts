/**
 * The themes of the page. A theme sets colours only, in the theme style sheet
 * under its body class. A renamed id needs a migration of the stored choice.
 */

export interface Theme {
  id: string;
  label: string;
  desc: string;
  bodyClass: string;
}

/** Where the chosen theme's id is stored. */
export const THEME_KEY = "quib-next-theme";

const DEFAULT_THEME: Theme = {
  id: "quib-default",
  label: "Quib",
  desc: "Default · follows system light/dark",
  bodyClass: "theme-quib-default",
};

export const DEFAULT_THEME_ID = DEFAULT_THEME.id;

export const THEMES: readonly Theme[] = [
  DEFAULT_THEME,
  {
    id: "mac-light",
    label: "Mac Light",
    desc: "macOS, light mode",
    bodyClass: "theme-mac-light",
  },
  {
    id: "mac-dark",
    label: "Mac Dark",
    desc: "macOS, dark mode",
    bodyClass: "theme-mac-dark",
  },
];

export function isValidThemeId(id: string): boolean {
  return THEMES.some((theme) => theme.id === id);
}

export function getTheme(id: string): Theme {
  return THEMES.find((theme) => theme.id === id) ?? DEFAULT_THEME;
}
