const EMOJI = /^(?:\p{RGI_Emoji}|\s)+$/v;
const RAISED = 'sup, span[style*="vertical-align:super"], span[style*="vertical-align: super"]';
const RAISED_SIGNS = new Map([...'0123456789+-−'].map((sign, index) => [sign, [...'⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻'][index]!]));

/** What other programs draw with pictures or raised letters, as words: 10<sup>3</sup> would read 103 in a body. */
export function writeOutSigns(doc: Document): void {
  for (const picture of doc.querySelectorAll<HTMLImageElement>('img[alt]'))
    if (EMOJI.test(picture.alt)) picture.replaceWith(picture.alt);
  for (const raised of doc.querySelectorAll(RAISED)) {
    const signs = [...raised.textContent].map((sign) => RAISED_SIGNS.get(sign));
    if (!signs.includes(undefined)) raised.textContent = signs.join('');
  }
}

/** Web pages put a bar with buttons, or a box for each line, into a block of code, which would end it there. */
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
