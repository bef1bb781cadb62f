/*
 * Draws hostile messages and compares the elements, attributes and addresses in the result with
 * lists of what is allowed, so that an unexpected tag fails without being named here.
 */
import { expect, it } from 'vitest';
import { parseMarkdown } from './parse-markdown';

const ATTACKS = [
  '<script>alert(1)</script>',
  '<img src=x onerror=alert(1)>',
  'a <code><img/src=x onerror=alert(1)> <svg/onload=alert(1)//',
  'a <pre> <img src=x onerror=alert(1) \n b',
  '<!-- --><style>*{display:none}</style>',
  '[x](javascript&#58;alert(1))',
  '[x](javascript&#58alert(1))',
  '[x](javascript&amp;#58;alert(1))',
  '[x](&#1;javascript:alert(1))',
  '[x](java&Tab;script&colon;alert(1))',
  '<javascript:alert(1)>',
  '[x][y]\n\n[y]: JaVaScRiPt:alert(1)',
  '[x](https://a.example/"onclick="alert(1) \'"onclick="alert(1)\')',
  '[<img src=x onerror=alert(1)>](https://a.example)',
  '![" onerror="alert(1)](https://a.example/x.png)',
  '![x](https://a.example@tracker.example/x.png) ![x](//tracker.example/x.png)',
  '![x](data:image/svg+xml,<svg/onload=alert(1)>)',
  '```"><img src=x onerror=alert(1)>\n<b>\n```',
  '| a |\n|---|\n| <br onclick=alert(1)><iframe> |',
  '- [ ] <input autofocus onfocus=alert(1)>',
];

const TAGS = /^(p|br|a|img|pre|code|table|thead|tbody|tr|th|td|ul|li|input)$/;
const ATTRIBUTES = /^(href|title|target|rel|src|alt|loading|referrerpolicy|class|type|disabled)$/;

// The HTML is checked with the browser's own parser, because an attack would use its behaviour.
it.each(ATTACKS)('lets no markup or script through in %j', (attack) => {
  const template = document.createElement('template');
  // The content of a template is inert, so no script runs and no picture loads while the elements
  // are examined.
  template.innerHTML = parseMarkdown(attack, { pictureAddresses: ['https://a.example/'] });
  for (const element of template.content.querySelectorAll('*')) {
    expect(element.localName).toMatch(TAGS);
    for (const name of element.getAttributeNames()) expect(name).toMatch(ATTRIBUTES);
    const address = element.getAttribute('href') ?? element.getAttribute('src') ?? '';
    // An element without an address gives '', which resolves to the https base and passes. A
    // `javascript:` or `data:` address would keep its own protocol and fail.
    expect(new URL(address, 'https://site.example').protocol).toBe('https:');
    if (element.localName === 'img') expect(address).toBe('https://a.example/x.png');
  }
});
