/*
 * Makes two quick writes and then a late render of the first one, at which the source already
 * gives /c.
 */
import { expect, test } from 'vitest';
import { createAddressWriter } from './address-writer';

test('a render of an older address does not set the writer back to that address', () => {
  let address = '/a';
  const navigate = (path: string) => void (address = path);
  const writer = createAddressWriter(
    { pathname: '/a', leaving: false, navigate },
    { path: () => address, onMove: () => () => {}, navigate },
  );
  writer.write('/b', { replace: false });
  writer.write('/c', { replace: false });
  writer.drawn({ pathname: '/b', leaving: false, navigate });
  expect(writer.shownPath()).toBe('/c');
  // If the late render had set the writer back to /b, this write would be skipped as no change and
  // the address would stay at /c.
  writer.write('/b', { replace: false });
  expect(address).toBe('/b');
});
