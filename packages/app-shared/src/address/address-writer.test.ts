import { expect, test } from 'vitest';
import { createAddressWriter } from './address-writer';

test('a late draw of an older address does not take the writer back to it', () => {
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
  writer.write('/b', { replace: false });
  expect(address).toBe('/b');
});
