/**
 * For the small pages next to the main one, which do not read the person's theme. The main process sets the program's
 * system theme to it, and the browser's colour preference follows that.
 */
export function followColourPreference(
  prefersDark: Pick<MediaQueryList, 'matches' | 'addEventListener'>,
  root: Pick<HTMLElement, 'classList'>,
): void {
  const applyTheme = () => root.classList.toggle('dark', prefersDark.matches);
  applyTheme();
  prefersDark.addEventListener('change', applyTheme);
}
