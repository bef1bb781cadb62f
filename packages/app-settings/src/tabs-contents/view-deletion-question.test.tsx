/*
 * Renders the question with a view whose name contains U+202E, which reverses the direction of the
 * text after it. The list must show the visible mark `[U+202E]` in its place.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { ViewDeletionQuestion } from './view-deletion-question';

test('hidden characters in the names of the views that will be deleted are marked', async () => {
  const named = [{ kind: 'board', kind_label: '看板', name: '採購\u202E單訂' }];
  await render(
    <ViewDeletionQuestion views={{ named, unseen_count: 0 }} onCancel={() => {}} onConfirm={() => {}} />,
  );
  await expect.element(page.getByRole('listitem')).toHaveTextContent('看板「採購[U+202E]單訂」');
});
