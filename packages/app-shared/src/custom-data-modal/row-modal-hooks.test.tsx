import { openHook } from '@velmora/test-kit/apps/open-hook';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { useRowModalEscape } from './use-row-modal-escape';
import { focusFirstFlagged } from './use-row-modal-hold';

test('Escape closes the box on top, unless something over it or the input method takes the key', async () => {
  const closed: string[] = [];
  let top = 'above';
  let isTaken = true;
  const escapeOf = (name: string) => ({
    onEscape: () => void Promise.resolve().then(() => closed.push(name)),
    isTaken: () => isTaken,
    isTop: () => top === name,
  });
  await openHook(() => {
    useRowModalEscape(escapeOf('page'));
    useRowModalEscape(escapeOf('above'));
  });
  await userEvent.keyboard('{Escape}');
  isTaken = false;
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', isComposing: true }));
  await userEvent.keyboard('{Escape}');
  expect(closed).toEqual(['above']);

  const box = document.body.appendChild(document.createElement('input'));
  box.addEventListener('change', () => closed.push(box.value));
  box.focus();
  await userEvent.keyboard('半句');
  top = 'page';
  await userEvent.keyboard('{Escape}');
  box.remove();
  expect(closed.slice(0, 3)).toEqual(['above', '半句', 'page']);
});

test('the focus goes where the empty card takes words', () => {
  const card = document.body.appendChild(document.createElement('div'));
  card.innerHTML = `
    <input id="title" data-required-flagged="title">
    <div data-required-flagged="content"><button></button><div id="body" contenteditable="true"></div></div>
    <div data-required-flagged="field:7"><button id="list"></button><input></div>`;
  const focused = ['title', 'content', 'field:7', 'field:8'].map((token) => {
    focusFirstFlagged(card, token);
    return document.activeElement?.id;
  });
  card.remove();
  expect(focused).toEqual(['title', 'body', 'list', 'list']);
});
