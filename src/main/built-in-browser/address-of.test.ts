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
])('the typed text "%s" opens %s', (typed, address) => expect(addressOf(typed)).toBe(address));
