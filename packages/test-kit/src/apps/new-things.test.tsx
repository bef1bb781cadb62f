/*
 * Checks that a person can start typing right after pressing a button that creates something. The
 * creating request is held while the first words are typed, then answered in the middle of a
 * composition. The text box must stay the same element throughout, and the site must end up with
 * one new thing that bears all the words.
 */
import DocumentApp from '@velmora/app-document/document-app';
import MediaEditorApp from '@velmora/app-media-editor/media-editor-app';
import { editorLoader } from '@velmora/app-shared/editor/editor-loader';
import WorkflowApp from '@velmora/app-workflow/workflow-app';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import type { Endpoint } from '@velmora/core/http/endpoint';
import { themeEndpoints } from '@velmora/core/media-editor/theme/theme-endpoints';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { beforeAll, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { compose, endComposing } from '../input-method';
import { openApp, type OpenAppOptions } from './open-app';

// The program loads these modules when it is idle, so they are ready before a person presses anything.
beforeAll(() =>
  Promise.all([
    editorLoader.load(),
    import('@velmora/app-document/page/page-editor'),
    import('@velmora/app-workflow/frame/open-workflow'),
  ]),
);

const MEMO = 'memo at 3 report 12';

interface Place extends Pick<OpenAppOptions, 'app' | 'at' | 'seed' | 'memory'> {
  /** The name of the button that opens something to write in. */
  press: string;
  /** The request that creates what the press opens. */
  creates: Endpoint;
  /** Reads the names of all things of this kind from the site. */
  names(site: Awaited<ReturnType<typeof openApp>>['site']): Promise<(string | null | undefined)[]>;
}

const documents = {
  app: DocumentApp,
  at: '/document',
  seed: ['document'],
  memory: { 'document:ulin:privateCollapsed': '0' },
  creates: pageEndpoints.create,
  // Reads from the site's table and not from the screen, so the test sees what was really saved.
  names: async (site) => (await site.tables.document_pages.all()).map(({ title }) => title),
} satisfies Partial<Place>;

const PLACES: Place[] = [
  { ...documents, press: '新增文件' },
  { ...documents, press: '新增私人頁面' },
  { ...documents, press: '在「中庭改造」新增頁面' },
  { ...documents, press: 'Add child page' },
  {
    app: WorkflowApp,
    at: '/workflow',
    seed: ['workflow'],
    press: '新增工作流',
    creates: workflowEndpoints.create,
    names: async (site) => (await site.tables.workflows.all()).map(({ name }) => name),
  },
  {
    app: MediaEditorApp,
    at: '/media-editor/theme',
    seed: ['assets', 'mediaEditor'],
    press: '新增',
    creates: themeEndpoints.create,
    names: async (site) => (await site.tables.imageThemes.all()).map(({ name }) => name),
  },
];

test.each(PLACES)(
  'what is typed right after a press on $press is in the new thing',
  async ({ press, creates, names, ...options }) => {
    const { site } = await openApp(options);
    const button = page.getByRole('button', { name: press, exact: true }).first();
    await expect.element(button).toBeInTheDocument();
    // Seeded things are already in the table, so the new one is recognised by the count going up
    // by one.
    const before = (await names(site)).length;
    // Comes before the click, so the answer cannot arrive while the memo is being typed.
    const held = await site.hold(creates);
    await button.click();
    await userEvent.keyboard(MEMO);
    const box = document.activeElement as HTMLInputElement;
    // Read once without polling: the box must have had the focus from the first letter, while the
    // site had created nothing yet.
    expect(box.value).toBe(MEMO);

    // The answer arrives while a word is being composed.
    await compose('記');
    await held.arrived();
    await held.release();
    // Waits until the site has the new thing, with the composition still open. Ending it earlier
    // would miss the case that is tested.
    await expect.poll(async () => (await names(site)).length).toBe(before + 1);
    await compose('記錄');
    await endComposing('記錄');
    // Compares the element itself. A box that was replaced by a similar one when the answer
    // arrived would fail here, even with the right text.
    expect(document.activeElement).toBe(box);
    // The composed word counts once: "記" grew into "記錄", so the value is "memo at 3 report 12記錄".
    expect(box.value).toBe(`${MEMO}記錄`);
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => names(site)).toContain(`${MEMO}記錄`);
    // Neither the further typing nor Enter may create a second thing.
    await expect.poll(() => site.askedFor(creates)).toHaveLength(1);
  },
);
