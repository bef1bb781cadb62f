import { editorLoader } from '@velmora/app-shared/editor/editor-loader';
import type { ComponentType } from 'react';
import { expect } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openApp, type OpenAppOptions } from '../apps/open-app';
import { SEEDED_PAGES } from '../site/document';

export interface OpenDocumentsOptions extends Omit<OpenAppOptions, 'app'> {
  /** The example page that is opened. */
  open?: keyof typeof SEEDED_PAGES;
}

/** Opens the document app with the example pages. The test passes the app, because the kit imports none. */
export async function openDocuments(app: ComponentType, { open, ...options }: OpenDocumentsOptions = {}) {
  // The first load of the editor takes seconds, which is longer than an `expect` should wait.
  await editorLoader.load();
  const at = open ? `/document/${SEEDED_PAGES[open]}` : '/document';
  const opened = await openApp({ app, at, seed: ['document'], ...options });
  const { screen } = opened;
  const column = screen.getByTestId('page-column');
  const sidebar = screen.getByRole('navigation', { name: '文件列表' });
  const titleBox = column.getByRole('textbox', { name: '頁面標題' });
  const body = () => column.query()?.querySelector<HTMLElement>('.tiptap') ?? null;

  return {
    ...opened,
    column,
    sidebar,
    titleBox,
    /** The title in the 檢視 mode. */
    heading: column.getByRole('heading', { level: 1 }).first(),
    body,
    /** The words of each block of the body. */
    lines: () => [...(body()?.children ?? [])].map((block) => block.textContent),
    goTo: (page: keyof typeof SEEDED_PAGES) => opened.router.navigate(`/document/${SEEDED_PAGES[page]}`),

    async switchToEdit() {
      await screen.getByRole('button', { name: '切換編輯模式' }).click();
      await expect.poll(() => body()?.isContentEditable).toBe(true);
    },

    /** Types at the end of the line with these words. */
    async typeAfter(words: string, keys: string) {
      await column.getByText(words).click();
      await userEvent.keyboard(`{End}${keys}`);
    },
  };
}
