import { CLOSE_TEXT, cutMark, hasMark, OPEN_TEXT } from './written-marks';

const ASIDE_TAG = /<\s*aside[\s>]/i;
const HTML_SPACES = '(?:\\s|&nbsp;|&#160;)*';
const HTML_MARK = new RegExp(`&lt;/?${HTML_SPACES}aside${HTML_SPACES}(?:&gt;|>)`, 'i');

/**
 * Converts the callout boxes of pasted HTML to quotes, because a body has no callouts. They are either `aside`
 * elements, or blocks between the literal texts "<aside>" and "</aside>".
 */
export function asideToBlockquote(html: string): string {
  if (!ASIDE_TAG.test(html) && !HTML_MARK.test(html)) return html;
  // A document that is parsed this way runs no scripts and loads nothing.
  const doc = new DOMParser().parseFromString(html, 'text/html');
  swapAsideElements(doc);
  foldMarkedAsides(doc);
  return doc.body.innerHTML;
}

function swapAsideElements(doc: Document): void {
  for (const aside of doc.querySelectorAll('aside')) {
    const quote = doc.createElement('blockquote');
    quote.append(...aside.childNodes);
    aside.replaceWith(quote);
  }
}

function foldMarkedAsides(doc: Document): void {
  let rest = [...doc.body.children];
  for (;;) {
    const open = rest.findIndex((block) => hasMark(block, OPEN_TEXT, 'start'));
    if (open < 0) return;
    const close = rest.findIndex((block, index) => index >= open && hasMark(block, CLOSE_TEXT, 'end'));
    // An opening tag without a closing one is probably a text about the tag, and not a callout box.
    if (close < 0) return;

    const [first, last] = [rest[open]!, rest[close]!];
    const quote = doc.createElement('blockquote');
    first.before(quote);
    quote.append(...rest.slice(open, close + 1));
    cutMark(first, OPEN_TEXT, 'start');
    cutMark(last, CLOSE_TEXT, 'end');
    for (const block of [first, last]) if (block.innerHTML.trim() === '') block.remove();
    if (quote.childElementCount === 0) quote.remove();
    rest = rest.slice(close + 1);
  }
}
