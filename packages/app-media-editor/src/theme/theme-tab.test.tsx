/*
 * Runs the whole media editor in a browser against a practice site and checks the theme tab
 * through what a person can see and do. Each test opens the app afresh and first waits until the
 * three seeded themes or the gallery are there. Requests can be held, released or made to fail,
 * which lets a test act at an exact moment while an answer is outstanding. The requests that the
 * site received are then counted or read to prove what was really sent.
 */
import { themeEndpoints } from '@velmora/core/media-editor/theme/theme-endpoints';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_PROJECTS } from '../../../../practice-site/src/features/people/seeded-projects';
import MediaEditorApp from '../media-editor-app';

const rows = () => page.getByTestId('theme-list-row');
/**
 * Reads the page at the moment of the call. Pass the function itself to `expect.poll` to wait for
 * a change; a direct call checks that the order is already right.
 */
const names = () =>
  rows()
    .elements()
    .map(({ textContent }) => textContent);
const nameBox = page.getByRole('textbox', { name: '名稱' });

/**
 * The only grant for `theme-atrium` is `view`, for the members of one project. The end of the
 * first test needs a theme that is listed but cannot be edited.
 */
const open = () =>
  openApp({
    app: MediaEditorApp,
    at: '/media-editor/theme',
    seed: ['assets', 'mediaEditor'],
    data: {
      grantLists: [
        {
          id: 'theme:theme-atrium',
          grants: [{ kind: 'project_members', id: SEEDED_PROJECTS.atrium, words: ['view'] }],
        },
      ],
    },
  });

test('a theme can be edited, saved, sorted and deleted, but not if the person may only view it', async () => {
  const { site } = await open();
  await expect.poll(names).toEqual(['版畫', '紙雕', '中庭的光']);
  await expectAccessible();

  // A colleague may have changed the text, so it is read again before the person edits it.
  const reads = async () => (await site.askedFor(themeEndpoints.list)).length;
  // Opening the app has already caused reads, so the test compares with this count and not with a
  // fixed number.
  const readBefore = await reads();
  await nameBox.click();
  await expect.poll(reads).toBe(readBefore + 1);

  // The first save ends during a composition, and disturbs neither the text nor the focus.
  const held = await site.hold(themeEndpoints.create);
  // The held request keeps the new theme unsaved while its name is being typed, so the answer is
  // sure to fall into the open composition.
  await page.getByRole('button', { name: '新增', exact: true }).first().click();
  await expect.element(nameBox).toHaveValue('主題 4');
  await userEvent.tripleClick(nameBox);
  await compose('ㄑㄧㄡ');
  await held.arrived();
  await held.release();
  // The panel draws this button only when the theme has an address for its permissions. Here it
  // shows that the answer to the first save has been taken in, before the composition ends.
  await expect.element(page.getByTestId('theme-permissions-button')).toBeVisible();
  await endComposing('秋天');
  await expect.element(nameBox).toHaveValue('秋天');
  await expect.element(nameBox).toHaveFocus();
  // Takes the last update, because earlier saves may have carried an unfinished name.
  await expect
    .poll(async () => (await site.askedFor(themeEndpoints.update)).at(-1)?.body)
    .toMatchObject({ name: '秋天' });

  // The new theme stands first, so the order is 秋天, 版畫, 紙雕, 中庭的光. Dropping row 0 on row 2 puts 秋天
  // after 紙雕. The next line does not poll: the list must change without waiting for the site.
  await userEvent.dragAndDrop(rows().first(), rows().nth(2));
  expect(names()).toEqual(['版畫', '紙雕', '秋天', '中庭的光']);
  await expect.poll(() => site.askedFor(themeEndpoints.saveOrder)).toHaveLength(1);
  // A row cannot be dropped in another group.
  await userEvent.dragAndDrop(rows().first(), rows().nth(3));
  expect(names()).toEqual(['版畫', '紙雕', '秋天', '中庭的光']);

  await rows().nth(2).hover();
  // Index 2 is 秋天 after the drag, so the three seeded themes remain.
  await page.getByRole('button', { name: '刪除主題' }).nth(2).click();
  await page.getByRole('button', { name: '刪除', exact: true }).click();
  await expect.poll(names).toEqual(['版畫', '紙雕', '中庭的光']);
  // The button that had opened the question is gone with its row, so the focus has to land on one
  // that still exists.
  await expect.element(page.getByRole('button', { name: '刪除主題' }).first()).toHaveFocus();

  // With 秋天 deleted, index 2 is 中庭的光, the theme that may only be viewed.
  await rows().nth(2).click();
  await expect.element(nameBox).toBeDisabled();
  await expect.element(page.getByRole('combobox', { name: '模型' })).toBeDisabled();
  const panel = page.getByTestId('theme-settings-panel');
  await expect.element(panel.getByRole('button', { name: '新增' })).not.toBeInTheDocument();
});

test('a double click adds or copies a theme once, and so do two clicks on a slow connection', async () => {
  const { site } = await open();
  await expect.poll(names).toEqual(['版畫', '紙雕', '中庭的光']);
  await page.getByRole('button', { name: '新增', exact: true }).first().dblClick();
  await expect.poll(names).toEqual(['主題 4', '版畫', '紙雕', '中庭的光']);

  const held = await site.hold(themeEndpoints.copy);
  await page.getByTestId('gallery-theme').first().hover();
  const copy = page.getByRole('button', { name: '複製主題' }).first();
  await copy.dblClick();
  await held.arrived();
  // This third click comes while the first request is still unanswered, when a guard against
  // double clicks alone would no longer help.
  await copy.click();
  await held.release();
  await expect.element(page.getByText('已複製主題到「私人」')).toBeVisible();
  await expect.poll(() => site.askedFor(themeEndpoints.copy)).toHaveLength(1);
});

test('what is typed after 複製主題 is added to the name of the copy, and to no other theme if copying fails', async () => {
  const { site, expectError } = await open();
  await expect.poll(names).toEqual(['版畫', '紙雕', '中庭的光']);
  const copy = page.getByRole('button', { name: '複製主題' }).first();
  // Only one request is refused, so the second attempt below gets through to the site.
  await site.disturb({ path: themeEndpoints.copy.path, answer: { status: 403 }, times: 1 });
  const refused = await site.hold(themeEndpoints.copy);
  await copy.click();
  // Typed while the copy is still awaited. As the copy is refused, the text must vanish and not
  // end up in an existing name.
  await userEvent.keyboard('lost');
  await refused.release();
  await expectError('Failed to copy global theme:');
  await expect.element(page.getByRole('button', { name: '複製內容' })).toBeVisible();
  expect(names()).toEqual(['版畫', '紙雕', '中庭的光']);

  const held = await site.hold(themeEndpoints.copy);
  await copy.click();
  // The name is typed in three stages: ` at ` around the sending of the request, `3 ` while it is
  // held and `pm` after its release. Added to 水彩 in that order they give 水彩 at 3 pm, so no stage
  // may be lost or overtake another.
  await userEvent.keyboard(' at ');
  await held.arrived();
  await userEvent.keyboard('3 ');
  await held.release();
  await userEvent.keyboard('pm');
  await expect.element(nameBox).toHaveValue('水彩 at 3 pm');
  await expect.element(nameBox).toHaveFocus();
});

test('a card can be created from a site-wide theme, or by a choice in 選擇主題', async () => {
  await open();
  await page.getByTestId('gallery-theme').first().hover();
  await page.getByRole('button', { name: '到工作台使用' }).first().click();
  const cards = page.getByTestId('workspace-card');
  await expect.element(cards.nth(1).getByRole('combobox', { name: '主題' })).toHaveTextContent('水彩');
  await expect.element(cards.nth(1).getByRole('button', { name: '生成圖片' })).toBeInViewport();

  await page.getByRole('button', { name: '新增智能工作台' }).click();
  const theme = (name: string) => page.getByRole('radio', { name });
  // The window starts with this choice, so a card can be created without a theme.
  await expect.element(theme('不套用主題')).toBeChecked();
  await theme('紙雕').click();
  await page.getByRole('button', { name: '建立', exact: true }).click();
  const added = cards.nth(2);
  await expect.element(added.getByRole('combobox', { name: '比例' })).toHaveTextContent('4:3');
  await expect.element(added.getByRole('textbox', { name: '提示詞' })).toHaveFocus();
  await expect.element(added.getByRole('combobox', { name: '主題' })).toBeInViewport();

  // Three cards are present, so removing the first one leaves indexes 0 and 1, and index 2 must
  // disappear.
  await page.getByRole('button', { name: '移除智能工作台' }).first().click();
  await expect.element(cards.nth(2)).not.toBeInTheDocument();
  await expectAccessible();
});
