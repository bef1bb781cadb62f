const THEME_MODES = ['light', 'dark', 'system'] as const;

/** The colour theme that the person chose. "system" follows the device. */
export type ThemeMode = (typeof THEME_MODES)[number];

export function isThemeMode(value: unknown): value is ThemeMode {
  return (THEME_MODES as readonly unknown[]).includes(value);
}
