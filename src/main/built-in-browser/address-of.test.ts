/*
 * Checks which web address a typed text opens, and that anything other than a clear `http` or
 * `https` website gives null.
 */
import { expect, test } from 'vitest';
import { addressOf } from './address-of';

test.each([
  [' Example.com/a b ', 'https://example.com/a%20b'],
  ['localhost:3000/x', 'https://localhost:3000/x'],
  ['http://127.0.0.1:8080', 'http://127.0.0.1:8080/'],
  ['  ', null],
  ['https://', null],
  ['chrome://settings', null],
  ['file:///etc/passwd', null],
  ['JavaScript:1+1', null],
  ['data:text/html,x', null],
  ['http://lin@shop.test:8080/@a\\b#@c', 'http://lin@shop.test:8080/@a/b#@c'],
  ['https://書.台灣', 'https://xn--rov.xn--kpry57d/'],
  // Other parsers than the browser's find the website shop.test in these, or none.
  ['https://evil.test\\@shop.test/', null],
  ['https://shop.test\t.evil.test/', null],
  ['https://shop.test!.evil.test/', null],
  ['https://shop.test%2eevil.test/', null],
  ['https://shop.test。evil.test/', null],
  ['https://shop.test\u00AD.evil.test/', null],
  ['https://lin@shop.test@evil.test/', null],
  ['https:evil.test', null],
  ['0x7f.1:8080', null],
  ['http://127.0.0.1@2130706433/', null],
  ['https:///evil.test', null],
])('the typed text "%s" opens %s', (typed, address) => expect(addressOf(typed)).toBe(address));
