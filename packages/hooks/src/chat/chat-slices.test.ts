/*
 * Checks how the chat store keeps a sent message in its overlay until a synced row can replace it
 * or it is released, and how the lightbox limits its index. Rows are synced by hand, and the watch
 * count shows whether a cleanup is still waiting for one.
 */
import type { MessageAttachment } from '@velmora/core/conversation/message';
import { aiPrompt } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { expect, test } from 'vitest';

test('a sent message stays until its row has its attachments, and then its previews are revoked', async () => {
  const revoked: string[] = [];
  const { state, sync, watchCount } = createHandAiChat({
    filePreviews: { revoke: (url) => revoked.push(url) },
  });
  state().pushOverlay(aiPrompt('temp'));
  state().keepPreviews('temp', ['blob:1', 'blob:2']);
  void state().scheduleOverlayCleanup(['temp'], [{ id: 'row', needsAttachments: true }], 'ai_messages');

  // The row has arrived without its pictures, so the message has to stay.
  await sync('row');
  expect(state().overlay).toHaveLength(1);
  await sync('row', { pics: [{ id: 1 }] });
  state().releaseOverlay('temp');

  // The URLs are compared exactly, so revoking a preview twice would fail too.
  expect([state().overlay, revoked, watchCount()]).toEqual([[], ['blob:1', 'blob:2'], 0]);
});

test('a message that gets no row stays until it is removed', async () => {
  const { state, watchCount } = createHandAiChat();
  state().pushOverlay(aiPrompt('temp'));
  // Neither an empty list of targets nor a row that never arrives may count as done.
  const waits = [[], [{ id: 'never', needsAttachments: false }]].map((targets) =>
    state().scheduleOverlayCleanup(['temp'], targets, 'ai_messages'),
  );
  await nextTurn();
  expect(state().overlay).toHaveLength(1);

  state().releaseOverlay('temp');
  // Releasing the message must also end both waits, or this would never resolve.
  await Promise.all(waits);
  expect(watchCount()).toBe(0);
});

test('the lightbox does not go beyond its first and last picture', () => {
  const { state } = createHandAiChat();
  state().openLightbox([]);
  expect(state().lightbox).toBeNull();

  // Index 7 is beyond the two pictures, so the last one, 1, is expected even after another step
  // forward.
  state().openLightbox([{}, {}] as MessageAttachment[], 7);
  state().showNextPicture();
  expect(state().lightbox?.index).toBe(1);
  state().showPreviousPicture();
  state().showPreviousPicture();
  expect(state().lightbox?.index).toBe(0);
});
