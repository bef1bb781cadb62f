/*
 * Checks that the window's screens share one root, which is made only when first needed, and that
 * the update screen stays once it is drawn. The helper's fake root records what reaches it, so the
 * tests compare the whole ordered list of screens.
 */
import { expect, test } from 'vitest';
import { createWindowRoot } from './window-root';

function windowRoot() {
  const shown: unknown[] = [];
  let made = 0;
  const root = createWindowRoot(() => {
    made += 1;
    return { render: (screen) => void shown.push(screen), unmount: () => void shown.push(null) };
  });
  // The count is returned as a function, because a plain number would be copied here while it is
  // still 0.
  return { root, shown, made: () => made };
}

test('the root is created with the first screen, and each screen replaces the last', () => {
  const { root, shown, made } = windowRoot();
  expect(made()).toBe(0);
  root.draw('login');
  root.root.render('shell');
  expect(shown).toEqual(['login', 'shell']);
  expect(made()).toBe(1);
});

test('after Update Required was drawn, neither a late start, the shell nor a second refusal replaces it', () => {
  const { root, shown } = windowRoot();
  root.root.render('shell');
  root.holdForUpdate('update required');
  root.draw('needs connection');
  root.root.render('shell again');
  root.holdForUpdate('a later update required');
  expect(shown).toEqual(['shell', 'update required']);
});

test('Update Required may be the first screen of all', () => {
  const { root, shown } = windowRoot();
  root.holdForUpdate('update required');
  root.draw('login');
  expect(shown).toEqual(['update required']);
});
