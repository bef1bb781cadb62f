/*
 * Checks that words typed while the site is still creating something are not lost. For each place,
 * the request is held open while the person types. A first round is refused, and the words must be
 * reported as lost; a second round succeeds, and the words must end up in the first text box of
 * the new thing, even with an input method's composition still open. A last test does the same for
 * a name that is ended with Enter.
 */
import DocumentApp from '@velmora/app-document/document-app';
import SettingsApp from '@velmora/app-settings/settings-app';
import { editorLoader } from '@velmora/app-shared/editor/editor-loader';
import WorkflowApp from '@velmora/app-workflow/workflow-app';
import { agentEndpoints } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { documentPathOf } from '@velmora/core/document/page-address';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import type { Endpoint } from '@velmora/core/http/endpoint';
import { projectEndpoints } from '@velmora/core/settings/new-project-requests';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { SEEDED_PAGES } from '../../../../practice-site/src/features/document/seed/seeded-pages';
import { SEEDED_WORKFLOWS } from '../../../../practice-site/src/features/workflow/seed/seeded-workflows';
import { chooseInMenu } from '../document/page-controls';
import { compose, endComposing } from '../input-method';
import { SEEDED_CUSTOM_AGENTS } from '../site/custom-agents';
import { openApp, type OpenAppOptions } from './open-app';

// The program loads these modules when it is idle, so they are ready before a person presses anything.
beforeAll(() =>
  Promise.all([
    editorLoader.load(),
    import('@velmora/app-document/page/page-editor'),
    import('@velmora/app-workflow/frame/open-workflow'),
  ]),
);

interface Place extends Pick<OpenAppOptions, 'app' | 'at' | 'seed'> {
  /** Does everything up to the press that sends the request. */
  prepare?(): Promise<void>;
  /**
   * Locators look their element up at each use, so they can be made here before the app is open.
   */
  press: Locator;
  creates: Endpoint;
  /** The text box that the new thing opens with. */
  box: Locator;
  /** What is in the box before the person types. */
  before?: string;
}

/**
 * Without `exact`, a search for "建立" would also match a button named "建立複本".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string) => page.getByRole('textbox', { name, exact: true });

async function choose(menu: Locator, item: string) {
  await menu.click();
  await page.getByRole('menuitem', { name: item }).click();
}

const agents = { app: SettingsApp, seed: ['settings', 'custom-agents'] } satisfies Partial<Place>;
const workflows = {
  app: WorkflowApp,
  at: `/workflow/${SEEDED_WORKFLOWS.orders}`,
  seed: ['workflow', 'credentials'],
  box: box('工作流名稱'),
} satisfies Partial<Place>;

const PLACES: Record<string, Place> = {
  'a new agent': {
    ...agents,
    at: '/settings/agent',
    // The name goes into whatever has the focus after the click. It is not expected in `box`,
    // which is the description, so this place has no `before`.
    async prepare() {
      await page.getByTestId('create-agent').click();
      await userEvent.keyboard('工地助理');
    },
    press: button('建立'),
    creates: agentEndpoints.create,
    box: page.getByTestId('agent-description'),
  },
  'a copied agent': {
    ...agents,
    at: `/settings/agent/${SEEDED_CUSTOM_AGENTS.quotes}/basic`,
    press: button('複製'),
    creates: agentEndpoints.duplicate,
    box: page.getByTestId('agent-name'),
    before: '估價助理（複本）',
  },
  'a new project': {
    app: SettingsApp,
    at: '/settings/projects',
    seed: ['projects'],
    // The name typed here is what the new project's name box opens with, hence the same words in
    // `before`.
    async prepare() {
      await page.getByRole('button', { name: '新增專案' }).click();
      await userEvent.keyboard('設計組');
    },
    press: page.getByRole('dialog').getByRole('button', { name: '建立', exact: true }),
    creates: projectEndpoints.add,
    box: box('專案名稱'),
    before: '設計組',
  },
  'a copied workflow': {
    ...workflows,
    // The menu item and the button that sends the request have the same name and differ only in
    // role.
    prepare: () => choose(button('更多'), '建立複本'),
    press: button('建立複本'),
    creates: workflowEndpoints.duplicate,
  },
  'an imported workflow': {
    ...workflows,
    async prepare() {
      await choose(button('更多'), '匯入 JSON');
      await box('工作流 JSON').fill('{"nodes":[],"connections":{}}');
    },
    press: button('建立成新的工作流'),
    creates: workflowEndpoints.create,
  },
  'a copied page': {
    app: DocumentApp,
    at: documentPathOf({ id: SEEDED_PAGES.notes }),
    seed: ['document'],
    async prepare() {
      // `query` answers at once with null if the title box is missing. A page that is already in
      // edit mode is therefore not switched out of it, which matters when `prepare` runs a second
      // time.
      if (!box('頁面標題').query()) await button('切換編輯模式').click();
      await chooseInMenu('複製頁面');
    },
    press: button('複製'),
    creates: pageEndpoints.duplicate,
    box: box('頁面標題'),
    before: '我的筆記（副本）',
  },
};

test.each(Object.entries(PLACES))(
  '%s: text that is typed before the site has created it is then in its first text box, or offered in a toast after a refusal',
  async (_name, { prepare, press, creates, box: first, before = '', ...options }) => {
    const lost: string[] = [];
    // `onLostWords` returns the function that ends the subscription, so the listener does not
    // outlive this case.
    onTestFinished(pageUnsavedWork.onLostWords((words) => void lost.push(words)));
    const { site, path } = await openApp(options);
    await prepare?.();
    const address = path();
    // The hold has to be in place before the press, or the site could answer before the words are
    // typed. The request is returned still held, and the caller decides when to release it.
    const type = async (words: string) => {
      const held = await site.hold(creates);
      await press.click();
      await userEvent.keyboard(words);
      await held.arrived();
      return held;
    };

    const { method, path: creating } = creates;
    // Applies to one request only, so the second round gets through to the site.
    await site.disturb({ method, path: creating, answer: { status: 422 }, times: 1 });
    await (await type('refused')).release();
    // In a dialog that stays open, the person can type on until they turn to something else.
    await expect.poll(() => document.querySelector('[role=dialog] [inert]')).toBeNull();
    if (document.querySelector('[role=dialog]')) (document.activeElement as HTMLElement).blur();
    await expect.poll(() => lost).toEqual(['refused']);
    expect(path()).toBe(address);

    // A refusal may leave the dialog open or close it. The steps up to the press are repeated only
    // if the button is gone.
    if (!press.query()) await prepare?.();
    const held = await type('memo at 3 ');
    // The composition starts before the release and ends after it, so the answer arrives while a
    // word is unfinished.
    await compose('ㄏㄨㄟˋ');
    await held.release();
    await endComposing('會');
    // The address changes once the new thing is open. Typing on before that would not test the new
    // text box.
    await expect.poll(path).not.toBe(address);
    await expect.element(first).toHaveFocus();
    await userEvent.keyboard(' report 12');
    // Shows that no part is missing, doubled or out of order. For the copied page the value is
    // "我的筆記（副本）memo at 3 會 report 12".
    await expect.element(first).toHaveValue(`${before}memo at 3 會 report 12`);
    // The words of the second round must not be reported as lost as well. The two requests are the
    // refused one and the one that succeeded, so typing on has sent no third.
    expect([lost, await site.askedFor(creates)]).toEqual([
      ['refused'],
      expect.objectContaining({ length: 2 }),
    ]);
  },
);

test('a copied workflow gets the name that was typed and ended with Enter while it was still being made', async () => {
  const { site } = await openApp(workflows);
  await choose(button('更多'), '建立複本');
  const held = await site.hold(workflowEndpoints.duplicate);
  await button('建立複本').click();
  await userEvent.keyboard('夏季促銷{Enter}');
  await held.release();
  // The anchors rule out a heading that still holds the copy's first name beside the typed one.
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent(/^夏季促銷$/);
});
