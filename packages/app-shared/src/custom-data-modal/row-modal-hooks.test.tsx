/*
 * Checks where `focusFirstFlagged` puts the focus when the flagged card is an input itself or only
 * contains something to focus.
 */
import { expect, test } from 'vitest';
import { focusFirstFlagged } from './use-row-modal-hold';

test('the focus goes to the input of the empty required card', () => {
  const card = document.body.appendChild(document.createElement('div'));
  card.innerHTML = `
    <input id="title" data-required-flagged="title">
    <div data-required-flagged="content"><button></button><div id="body" contenteditable="true"></div></div>
    <div data-required-flagged="field:7"><button id="list"></button><input></div>`;
  // No element is flagged `field:8`, so the focus stays where `field:7` put it, and `list` is
  // expected twice.
  const focused = ['title', 'content', 'field:7', 'field:8'].map((token) => {
    focusFirstFlagged(card, token);
    return document.activeElement?.id;
  });
  card.remove();
  expect(focused).toEqual(['title', 'body', 'list', 'list']);
});
