import { escapeHtml } from '../../shared/site-page';

/** Draws a picture of a person: the last character of the name, on a colour that follows from the name. */
export function portrait(name: string): string {
  const hue = [...name].reduce((sum, character) => sum + character.codePointAt(0)!, 0) % 360;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="oklch(.6 .09 ${hue})"/><text x="48" y="63" text-anchor="middle" font-family="sans-serif" font-size="44" fill="#fff">${escapeHtml(name.slice(-1))}</text></svg>`;
}
