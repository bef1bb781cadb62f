/*
 * Runs tables of raw input through the parser for browser requests and through the function that
 * finds an address's website. In both, null means that nothing usable came out.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { BROWSER_REQUEST_ARGUMENTS, type BrowserRequestKind } from './browser-request-kinds';
import { websiteOf } from './website-of';

// An absent key and an undefined one are equal to `toEqual`, so `{ url: 'a.test' }` also shows
// that `new_tab` dropped the tab. A wrong direction falls back to "down", but an amount of 11 is
// refused, not lowered to 10.
test.each<[BrowserRequestKind, unknown, object | null]>([
  ['open', { url: 'a.test', tab: 't' }, { url: 'a.test', tab: 't' }],
  ['open', { url: 'a.test', tab: 't', new_tab: true, go: 'up' }, { url: 'a.test' }],
  ['open', { url: ' ', go: 'back', tab: 't' }, { go: 'back', tab: 't' }],
  ['open', { url: 'a.test', go: 'back', tab: 't' }, null],
  ['open', { go: 'back', tab: 't', new_tab: true }, null],
  ['open', { url: 'a.test', tab: 7 }, null],
  ['open', [], null],
  [
    'scroll',
    { tab: 't', ref: '', direction: 'left', amount: null },
    { tab: 't', direction: 'down', amount: 3 },
  ],
  ['scroll', { tab: 't', amount: 11 }, null],
  ['scroll', { tab: 't', amount: 0 }, null],
  ['scroll', { tab: 't', amount: 2.5 }, null],
  ['click', { tab: 't' }, null],
])('%s with %j is read as %j', (kind, given, input) => {
  const read = v.safeParse(BROWSER_REQUEST_ARGUMENTS[kind], given);
  expect(read.success ? read.output : null).toEqual(input);
});

// What precedes the "@" is a user name, so bank.test is not the site.
test.each([
  ['https://Shop.test/a?b', 'shop.test'],
  ['https://bank.test@shop.test:8443/', 'shop.test:8443'],
  ['blob:https://shop.test/1234', 'shop.test'],
  ['chrome://settings/passwords', 'chrome://settings'],
  ['file:///home/lin/a.txt', 'file://'],
  ['about:blank', null],
  ['data:text/html,x', null],
  ['', null],
])('the website of "%s" is %s', (address, site) => expect(websiteOf(address)).toBe(site));
