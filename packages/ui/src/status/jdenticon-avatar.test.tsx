/*
 * Compares the generated pictures of several names by their markup, each from its own mount.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { JdenticonAvatar } from './jdenticon-avatar';

test('a name always has the same picture and is not in the markup; without a name, the picture is that of "?"', async () => {
  const faceOf = async (name: string) => {
    const screen = await render(<JdenticonAvatar name={name} />);
    // The markup is read before unmounting, and without the surrounding span.
    const { innerHTML } = screen.container.firstElementChild!;
    await screen.unmount();
    return innerHTML;
  };
  // If this name were put into the markup, it would end an attribute and add an image element.
  const hostile = '"><img src=x onerror=alert(1)>';
  expect(await faceOf(hostile)).toBe(await faceOf(hostile));
  expect(await faceOf(hostile)).not.toContain('img');
  expect(await faceOf('')).toBe(await faceOf('?'));
  expect(await faceOf('林雨晴')).not.toBe(await faceOf('陳宇'));
  expect(await faceOf('')).toContain('width="32"');
});
