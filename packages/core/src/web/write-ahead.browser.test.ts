/*
 * Plays a person who types before a screen has loaded, with real clicks and keys, and checks where
 * the text and the focus end up. `writeAhead` keeps its one box in module state, so each test has
 * to end it, or the box would reach into the next test.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { pageUnsavedWork } from './leave/page-unsaved-work';
import { stopWritingAheadIfNotTaken, stopWritingAhead, writeAhead } from './write-ahead';

test('after a click has opened a screen that is still loading, Enter leads to the next line at once', async () => {
  const opener = document.body.appendChild(document.createElement('button'));
  opener.textContent = '新的頁面';
  opener.addEventListener('click', () => writeAhead());
  onTestFinished(() => {
    stopWritingAhead();
    opener.remove();
  });
  await userEvent.click(opener);
  // The screen was opened by a click, so this Enter is not taken for the second half of a double
  // press and stays in the text.
  await userEvent.keyboard('{Enter}a');
  await expect.element(page.getByRole('textbox')).toHaveValue('\na');
});

test('if no screen opens, the next Tab goes on from what was pressed, and typing presses nothing', async () => {
  const screen = document.body.appendChild(document.createElement('div'));
  screen.innerHTML = '<button>上一頁</button><div><button>複製</button></div>';
  onTestFinished(() => screen.remove());
  const copy = page.getByRole('button', { name: '複製' });
  let presses = 0;
  (await copy.findElement()).addEventListener('click', () => {
    presses++;
    writeAhead();
  });
  await copy.click();
  // Nothing has taken the text, so the box goes and the next Tab starts from the parent of the
  // pressed button. The button itself stays unfocused, or the space below would press it again.
  stopWritingAheadIfNotTaken();
  await userEvent.keyboard(' ');
  expect(presses).toBe(1);
  await userEvent.tab();
  await expect.element(copy).toHaveFocus();
});

test('while no app is on the screen yet, the words stand below the title bar and not behind it', () => {
  const { style } = document.documentElement;
  style.setProperty('--spacing-title-bar', '32px');
  onTestFinished(() => {
    stopWritingAhead();
    style.removeProperty('--spacing-title-bar');
  });
  writeAhead();
  // Without a `main` element, the position falls back to the height of the title bar.
  expect(document.querySelector<HTMLElement>('[data-written-ahead]')?.style.top).toBe('32px');
});

test('the person is asked before the window closes with words that no editor has taken yet', async () => {
  const title = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => {
    stopWritingAhead();
    title.remove();
  });
  writeAhead(title);
  expect(pageUnsavedWork.isLostBy('close')).toBe(false);
  await userEvent.keyboard('a');
  // Leaving the box keeps it, because it stands below a title and has text. An empty one would be
  // removed.
  await userEvent.click(title);
  expect(pageUnsavedWork.isLostBy('close')).toBe(true);
});

test('a press on the title right after Enter has led to the text below it puts the caret into the title', async () => {
  const title = document.body.appendChild(document.createElement('input'));
  title.addEventListener('keydown', ({ key }) => key === 'Enter' && writeAhead(title));
  onTestFinished(() => {
    stopWritingAhead();
    title.remove();
  });
  await userEvent.click(title);
  await userEvent.keyboard('Plan{Enter}a');
  // This quick click follows a key and not another click, so the box does not take the focus back.
  await userEvent.click(title);
  await userEvent.keyboard('!');
  expect(title.value).toContain('!');
});
