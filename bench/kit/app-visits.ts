/*
 * Drives the built program through its apps, one function for each, so that a caller can visit
 * them by name. A visit goes to the app, opens something in it by its visible text or a test
 * selector, and ends when an element of the opened content is shown. The helpers below look inside
 * the workspace's content, so a visit depends on the names and titles in the seeds.
 */
import type { Page } from 'playwright-core';

/** Opens each app from the rail, and in it something that a person would open. All seeds of the site are needed. */
export const APP_VISITS = {
  async conversation(page) {
    await openFromRail(page, '對話');
    await page.locator('[aria-label=對話列表] button').first().click();
    await waitFor(page, '[data-message-id]');
  },
  async board(page) {
    await openFromRail(page, '看板');
    await openAndClose(page, '[data-test=board-card]');
  },
  async calendar(page) {
    await openFromRail(page, '行事曆');
    await waitFor(page, '[role=cell]');
  },
  async dataset(page) {
    await openFromRail(page, '資料集');
    await press(page, '全部書籍');
    await waitFor(page, '[data-test=row-line]');
  },
  async document(page) {
    await openFromRail(page, '文檔');
    await press(page, '門市手冊');
    await waitFor(page, '.ProseMirror');
  },
  async 'media-editor'(page) {
    await openFromRail(page, '媒體編輯');
    // Both tabs are visited: a design is opened in the image editor first, then the assets are
    // shown.
    await page.locator('[data-test=media-editor-tab]', { hasText: '圖像編輯器' }).click();
    // The image editor has to be the one that isn't inert, so a canvas in a hidden tab doesn't end
    // the wait.
    await waitFor(page, '[data-test=image-editor]:not([inert]) canvas');
    await page.getByRole('button', { name: '設計檔案' }).click();
    await page
      .locator('[data-test=design-row]', { hasText: '山上的早晨' })
      .getByRole('button')
      .first()
      .click();
    // Waits until a row of the list is marked as current, so that the tab isn't changed before the
    // design is chosen.
    await page.locator('[data-test=design-row] [aria-current=true]').waitFor();
    await page.locator('[data-test=media-editor-tab]', { hasText: '資源' }).click();
    await waitFor(page, '[data-test=asset-card]');
  },
  async workflow(page) {
    await openFromRail(page, '工作流');
    await press(page, '每日訂單整理');
    await waitFor(page, '.react-flow__node');
    await openAndClose(page, '.react-flow__node:has-text("寄信")');
  },
  async coding(page) {
    await openFromRail(page, '程式開發');
    await press(page, '免運門檻改成 800 元');
    await waitFor(page, '[data-test=send-box]');
  },
  async settings(page) {
    // The settings are reached through the user menu, not by a link of the rail, so these two
    // buttons are looked up in the whole page.
    await page.getByRole('button', { name: '使用者選單' }).click();
    await page.getByRole('button', { name: '設定', exact: true }).click();
    await waitFor(page, 'form');
  },
  async 'ai-agent'(page) {
    await openFromRail(page, 'AI Agent');
    await press(page, '比較木作的報價');
    await openedApp(page).getByText('比較完了').first().waitFor();
  },
} satisfies Record<string, (page: Page) => Promise<void>>;

const openFromRail = (page: Page, name: string) => page.getByRole('link', { name, exact: true }).click();
/**
 * Keeps the lookups off the rail, where the same words may stand as the name of a link.
 */
const openedApp = (page: Page) => page.locator('[data-test=workspace-route-content]');
/**
 * Takes the first match, because Playwright refuses to click a locator that matches several
 * elements.
 */
const press = (page: Page, text: string) => openedApp(page).getByText(text, { exact: true }).first().click();
const waitFor = (page: Page, selector: string) => openedApp(page).locator(selector).first().waitFor();

/** Opens the dialog of the first element that matches, and closes it when its fields are shown. */
async function openAndClose(page: Page, selector: string): Promise<void> {
  await openedApp(page).locator(selector).first().dblclick();
  await page.getByRole('dialog').getByRole('textbox').first().waitFor();
  await page.keyboard.press('Escape');
  // Waits until the dialog has left the DOM, so that it can't cover what is clicked next or be
  // taken for the next dialog.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
}
