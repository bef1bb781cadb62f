/** A side page has no theme of its own: the program's system theme follows the window's page. */
export function followColourPreference(
  prefersDark: Pick<MediaQueryList, 'matches' | 'addEventListener'>,
  root: Pick<HTMLElement, 'classList'>,
): void {
  const wear = () => root.classList.toggle('dark', prefersDark.matches);
  wear();
  prefersDark.addEventListener('change', wear);
}
