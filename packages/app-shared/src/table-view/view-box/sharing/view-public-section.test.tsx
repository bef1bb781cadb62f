/*
 * Browser tests of the switch 公開分享, with a seeded site behind it. `openSection` draws the section
 * with the given rights and records what is reported through `onPublished`. The tests can thus
 * tell apart what the person sees, which requests were sent and what the parent was told.
 */
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { SEEDED_VIEWS } from '../../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { ViewPublicSection } from './view-public-section';

const { readPublishImpact, setPublic } = viewEndpoints.board;
const toggle = page.getByRole('button', { name: '公開分享' });
const question = page.getByRole('alertdialog');

/**
 * By default the view is private and the person has both rights, so each test names only what
 * differs.
 */
async function openSection(view: { is_public?: boolean; can_publish?: boolean; can_manage?: boolean } = {}) {
  const published: boolean[] = [];
  const section = (
    <ViewPublicSection
      kind="board"
      word="看板"
      view={{ id: SEEDED_VIEWS.picks, is_public: false, can_publish: true, can_manage: true, ...view }}
      onPublished={(value) => published.push(value)}
    />
  );
  return { ...(await openApp({ app: section, seed: ['customData'] })), published };
}

test('without 檢視資料 on the table, 公開 can be turned off but not on', async () => {
  await openSection({ can_publish: false });
  await expect.element(toggle).toBeDisabled();
  await expect.element(page.getByText('你需要資料表的「檢視資料」權限')).toBeVisible();
});

// Making a view private takes `can_manage` alone, so the missing `can_publish` must neither lock
// the switch nor show the note.
test('a public view is made private at once', async () => {
  const { site, published } = await openSection({ is_public: true, can_publish: false });
  await expect.element(page.getByText('你需要資料表的「檢視資料」權限')).not.toBeInTheDocument();
  await toggle.click();
  await expect.poll(() => published).toEqual([false]);
  // The impact is read only before publishing. This is checked after the report has arrived, when
  // the press has been dealt with completely.
  expect(await site.askedFor(readPublishImpact)).toEqual([]);
});

test('nothing is made public while its consequences are unknown, or after an error', async () => {
  const { site, published } = await openSection();
  // Only the first read fails. The second press below gets a real answer and so reaches the
  // question.
  await site.disturb({ path: readPublishImpact.path, answer: { status: 500 }, times: 1 });
  await toggle.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀不到會公開多少資料');
  // The failed read must end the attempt before anything is saved.
  expect(await site.askedFor(setPublic)).toEqual([]);

  await site.disturb({ path: setPublic.path, answer: { status: 500 }, times: 1 });
  await toggle.click();
  await question.getByRole('button', { name: '確定' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('存不起來，請再試一次。');
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'false');
  // The parent is not told about a change that the site refused.
  expect(published).toEqual([]);
});
