import { editorLoader } from '@velmora/app-shared/editor/editor-loader';
import type { ComponentType } from 'react';
import { expect } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openApp, type OpenAppOptions } from '../apps/open-app';
import { SEEDED_PAGES } from '../site/document';

export interface OpenDocumentsOptions extends Omit<OpenAppOptions, 'app'> {
  /** The seeded page on whose address the app opens. */
  open?: keyof typeof SEEDED_PAGES;
}

/** Opens the document app over the seeded pages. The kit imports no app, so the test hands it in. */
export async function openDocuments(app: ComponentType, { open, ...options }: OpenDocumentsOptions = {}) {
  // The test server takes seconds over the editor's first load, which no single expectation should have to bear.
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
    /** The title as 檢視 draws it. */
    heading: column.getByRole('heading', { level: 1 }).first(),
    notice: screen.getByTestId('page-notice'),
    body,
    /** The words of each block of the body. */
    lines: () => [...(body()?.children ?? [])].map((block) => block.textContent),
    goTo: (page: keyof typeof SEEDED_PAGES) => opened.router.navigate(`/document/${SEEDED_PAGES[page]}`),

    async switchToEdit() {
      await screen.getByRole('button', { name: '切換編輯模式' }).click();
      await expect.poll(() => body()?.isContentEditable).toBe(true);
    },

    /** Types behind a line of the body. */
    async typeAfter(words: string, keys: string) {
      await column.getByText(words).click();
      await userEvent.keyboard(`{End}${keys}`);
    },
  };
}
