const NAMED_ENTITIES = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', ' '],
  ['colon', ':'],
  ['hellip', '…'],
  ['mdash', '—'],
  ['ndash', '–'],
  ['times', '×'],
  ['copy', '©'],
]);

const LAST_CODE_POINT = 0x10ffff;

/** Replaces references such as `&amp;` and `&#39;` by their characters. Unknown references are kept. */
export function withEntitiesRead(text: string): string {
  return text.replace(/&([a-z]+|#\d+|#x[\da-f]+);/gi, (written, name: string) => {
    if (!name.startsWith('#')) return NAMED_ENTITIES.get(name.toLowerCase()) ?? written;
    // "#39" becomes the number "039", and "#x27" becomes "0x27".
    const codePoint = Number(`0${name.slice(1)}`);
    return codePoint <= LAST_CODE_POINT ? String.fromCodePoint(codePoint) : written;
  });
}
