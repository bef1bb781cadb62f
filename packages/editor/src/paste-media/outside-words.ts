const EMOJI = /^(?:\p{RGI_Emoji}|\s)+$/v;
const RAISED = 'sup, span[style*="vertical-align:super"], span[style*="vertical-align: super"]';
const RAISED_SIGNS = new Map([...'0123456789+-−'].map((sign, index) => [sign, [...'⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻'][index]!]));

/** Replaces pictures of emoji and raised digits with characters. Otherwise, 10<sup>3</sup> would become 103. */
export function writeOutSigns(doc: Document): void {
  for (const picture of doc.querySelectorAll<HTMLImageElement>('img[alt]'))
    if (EMOJI.test(picture.alt)) picture.replaceWith(picture.alt);
  for (const raised of doc.querySelectorAll(RAISED))
    raised.textContent = raisedSigns(raised.textContent) ?? raised.textContent;
}

function raisedSigns(words: string): string | null {
  const signs = [...words].map((sign) => RAISED_SIGNS.get(sign));
  return signs.includes(undefined) ? null : signs.join('');
}

/**
 * The elements that web pages use for one formula. They contain the formula twice: for the screen, and for screen
 * readers.
 */
const FORMULA = '.katex, .mwe-math-element, mjx-container';
const FORMULA_PICTURE = 'img[alt^="{\\\\displaystyle"], img[alt^="{\\\\textstyle"]';

/** Replaces a formula with its TeX source, or, if the page does not contain that, with its characters in one line. */
export function writeOutFormulas(doc: Document): void {
  for (const formula of doc.querySelectorAll('math')) {
    const source = formula.querySelector('annotation[encoding="application/x-tex"]')?.textContent;
    const words = source ? texOf(source) : signsOf(formula);
    (formula.closest(FORMULA) ?? formula).replaceWith(words);
  }
  for (const picture of doc.querySelectorAll<HTMLImageElement>(FORMULA_PICTURE))
    picture.replaceWith(texOf(picture.alt));
}

const texOf = (source: string) => source.trim().replace(/^\{\\(?:display|text)style\s*([^]*)\}$/, '$1');

function signsOf(part: Element): string {
  if (part.children.length === 0) return part.textContent.trim();
  const [first = '', ...rest] = Array.from(part.children, signsOf);
  if (part.localName === 'msup') return first + (raisedSigns(rest.join('')) ?? `^${rest.join('')}`);
  return [first, ...rest].join(part.localName === 'mfrac' ? '/' : '');
}

/**
 * Reduces a block of code to its text. Web pages put a row of buttons, or an element for each line, into it, which
 * would end the block there.
 */
export function fitCodeBlocks(doc: Document): void {
  for (const block of doc.querySelectorAll('pre:has(div)')) {
    const codes = block.querySelectorAll('code');
    if (codes.length === 1) block.replaceChildren(codes[0]!);
    for (const button of block.querySelectorAll('button')) button.remove();
    for (const line of block.querySelectorAll('div:not(:has(div))')) line.after('\n');
    for (const line of block.querySelectorAll('div')) line.replaceWith(...line.childNodes);
    block.normalize();
    let end: Node = block;
    while (end.lastChild) end = end.lastChild;
    if (end instanceof Text) end.data = end.data.replace(/\n$/, '');
  }
}
