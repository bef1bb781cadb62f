/** The most characters of a snapshot and of a page's text. */
export const MOST_PAGE_CHARACTERS = 50_000;

export function cutPageText(text: string, most = MOST_PAGE_CHARACTERS): string {
  // Half an emoji, whether from the cut or from the page, is no valid text for the site.
  return (text.length <= most ? text : `${text.slice(0, most)}… (cut)`).toWellFormed();
}
