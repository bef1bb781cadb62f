/*
 * Tests the settings dialog of a board in a browser, with the practice site answering its
 * requests. Box wires the real stores for name, deletion, tabs and saving to the real frame and
 * panel. The helper openBox starts the app, opens one view in Box and collects in `ended` how the
 * dialog ended. The tests then act as a person would, and compare the screen, the requests that
 * reached the site and the entries in `ended`.
 */
import { call } from '@velmora/core/http/endpoint';
import { viewMakeBody } from '@velmora/core/table-view/view-save-body';
import { makeViewFromTemplate } from '@velmora/core/table-view/make-view';
import { tableSaveErrorLine } from '@velmora/core/custom-table/table-edit/table-edit-save';
import type { HttpClient } from '@velmora/core/http/http-client';
import { templateRatingEndpoint } from '@velmora/core/template/template-rating';
import type { TableView } from '@velmora/core/table-view/table-view';
import { viewEndpoints, type ViewBody } from '@velmora/core/table-view/view-endpoints';
import { deleteView, readViewTemplates, saveView } from '@velmora/core/table-view/view-requests';
import {
  useTableList,
  useTableListReads,
  useTableListTables,
} from '@velmora/hooks/custom-table/use-table-list';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { createBoxSave } from '@velmora/hooks/table-view/settings-box/box-save';
import { createBoxTab, useBoxTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import { useViewBoxState } from '@velmora/hooks/table-view/settings-box/use-view-box-state';
import { createViewBasicPart } from '@velmora/hooks/table-view/settings-box/view-basic-part';
import { viewBoxCanEdit, type ViewBoxLive } from '@velmora/hooks/table-view/settings-box/view-box-basis';
import { createViewDelete } from '@velmora/hooks/table-view/settings-box/view-delete';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { useEffect, useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { SEEDED_VIEWS } from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { BasicSectionPanel } from './basic-section-panel';
import { SettingBoxFrame } from './setting-box-frame';

/**
 * Locators are resolved when they are used, so they can be declared before a dialog exists and
 * shared by the tests.
 */
const dialog = page.getByRole('dialog', { name: '看板設定' });
const nameBox = dialog.getByRole('textbox', { name: '看板名稱' });
const save = dialog.getByRole('button', { name: '儲存' });

/** The settings of a board with 基本設定 and a tab for notes. Without a saved view, they create one. */
function Box({ view, table, onEnd }: ViewBoxLive & { onEnd: (what: string) => void }) {
  const http = useHttpClient();
  // The stores are made once per mount and must survive renders, or typed text would be lost. They
  // keep the view and table of the first render, while the panel below gets the current props.
  const [{ basis, basic, save: boxSave, tab }] = useState(() => {
    const live = createStore<ViewBoxLive>(() => ({ view, table }));
    // A new view has no saved name, so null goes in and the table's name is offered. For the table
    // 書籍 the field starts as 書籍.
    const basicPart = createViewBasicPart({
      savedName: view?.name ?? null,
      offeredName: table.name,
      picks: null,
      // The rights are looked up at the time of the call, not fixed when the part is made.
      canEdit: () => viewBoxCanEdit(live.getState()),
      live,
    });
    // `onDeleted` and `close` report separately, which lets a test check that both happen and in
    // which order.
    const removal = createViewDelete({
      word: '看板',
      live: live.getState,
      deleteView: (id) => deleteView(http, 'board', id),
      onDeleted: ({ name }) => onEnd(`deleted ${name}`),
      close: () => onEnd('closed'),
    });
    // `as const` keeps `kind` as the literal 'board'. As a plain string it would not fit the
    // TableViewKind that the panel expects.
    return {
      basis: { kind: 'board', word: '看板', live, removal } as const,
      basic: basicPart,
      tab: createBoxTab('permission'),
      save: createBoxSave<ViewBody, unknown>({
        parts: [basicPart],
        steps: [],
        assemble: basicPart.piece,
        // Both ways start from the same assembled body. A saved view is updated by its id, while a
        // new one also needs its table, which viewMakeBody receives.
        send: (body) =>
          view
            ? saveView(http, 'board', view.id, body)
            : call(http, viewEndpoints.board.make, {
                body: viewMakeBody(body, table),
                look: async () => null,
              }),
        errorLine: (error) => tableSaveErrorLine(error, true),
        onSaved: () => onEnd('saved'),
      }),
    };
  });
  // The answers are spread first in the frame below, so the props written after them win if a name
  // occurs twice.
  const answers = useViewBoxState({ save: boxSave, parts: [basic] }, basis);
  return (
    <SettingBoxFrame
      {...answers}
      heading="看板"
      tabs={[
        { value: 'basic', label: '基本設定', icon: 'gear' },
        { value: 'permission', label: '權限', shown: false },
        { value: 'notes', label: '備註', icon: 'note' },
      ]}
      tab={useBoxTab(tab)}
      onTabChange={tab.getState().open}
      onSave={boxSave.getState().request}
      onClose={() => onEnd('closed')}
      panels={{
        basic: <BasicSectionPanel live={{ view, table }} parts={{ basis, basic, picks: null }} />,
        notes: <textarea aria-label="備註" />,
      }}
    />
  );
}

/**
 * Opens the settings of one view and resolves once the dialog is visible. The id can come from a
 * function, for a view that must first be created through the app's HTTP client. The given rights
 * replace those of the view just in what Box receives. With `isNew`, the view serves only to find
 * its table, and Box gets null.
 */
async function openBox(
  viewId: string | ((http: HttpClient) => Promise<string>),
  {
    isNew = false,
    ...rights
  }: Partial<Pick<TableView, 'can_edit' | 'can_delete'>> & { isNew?: boolean } = {},
) {
  const ended: string[] = [];
  // The HTTP client exists only after the app has started, so the page starts without a view.
  // Setting the id here later makes it render OpenView.
  const opened = createStore(() => ({ id: '' }));
  function Page() {
    const { id } = useStore(opened);
    return <main>{id && <OpenView id={id} />}</main>;
  }
  function OpenView({ id }: { id: string }) {
    const tables = useTableList();
    const { ensureLoaded } = useTableListReads(tables);
    // `void` makes the effect return undefined. React would otherwise receive the result of
    // `ensureLoaded` as a cleanup function.
    useEffect(() => void ensureLoaded(), [ensureLoaded]);
    const view = useViewList('board').data?.data.find((each) => each.id === id);
    const table = useTableListTables(tables).find((each) => each.id === view?.custom_table_id);
    const [isOpen, setIsOpen] = useState(true);
    const onEnd = (what: string) => {
      ended.push(what);
      // A report of deletion leaves the dialog open, because the deletion is expected to close it
      // by itself. 'saved' and 'closed' both take it away.
      if (!what.startsWith('deleted')) setIsOpen(false);
    };
    // The dialog appears once both the view and its table are found. It also goes if the view
    // leaves the list.
    return (
      isOpen &&
      view &&
      table && <Box view={isNew ? null : { ...view, ...rights }} table={table} onEnd={onEnd} />
    );
  }
  const app = await openApp({ app: Page, at: '/board', seed: ['customData'] });
  opened.setState({ id: typeof viewId === 'string' ? viewId : await viewId(app.http) });
  await expect.element(dialog).toBeVisible();
  return { ...app, ended };
}

test('a view can be renamed in its settings', async () => {
  const { site, ended } = await openBox(SEEDED_VIEWS.picks);
  // The dialog was asked to open 權限, which it does not have here. So it opens its first tab.
  await expect
    .element(dialog.getByRole('tab', { name: '基本設定' }))
    .toHaveAttribute('aria-selected', 'true');
  await nameBox.click();
  // Selecting everything and deleting it leaves an empty name, which must not be savable.
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}');
  await expect.element(save).toBeDisabled();
  await userEvent.keyboard('選書會');
  await expectAccessible();
  // The arrow keys move between tabs only from a focused tab. One step down leads from 基本設定 to 備註,
  // because 權限 is not shown.
  (await dialog.getByRole('tab', { name: '基本設定' }).findElement()).focus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(dialog.getByRole('textbox', { name: '備註' })).toBeVisible();
  // Coming back proves that a change of tab keeps the name that was typed but not saved.
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(nameBox).toHaveValue('選書會');

  const { path } = viewEndpoints.board.save;
  // Just the first PATCH is refused. The dialog must stay open with its text, so that the second
  // click can send the same name again and succeed.
  await site.disturb({ method: 'PATCH', path, answer: { status: 403 }, times: 1 });
  await save.click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('你沒有修改這個資料表的權限。');
  await save.click();
  await expect.poll(() => ended).toEqual(['saved']);
  // The refused request counts as well: one refused and one accepted make two equal bodies. Each
  // holds the name and nothing else.
  expect((await site.askedFor(viewEndpoints.board.save)).map(({ body }) => body)).toEqual([
    { name: '選書會' },
    { name: '選書會' },
  ]);
});

test('the dialog for a new view can be closed while the view is created', async () => {
  const { site, ended } = await openBox(SEEDED_VIEWS.picks, { isNew: true });
  // The offered name is that of the table, 書籍, and not 選書, the view that was used to find it.
  await expect.element(nameBox).toHaveValue('書籍');
  await expect.element(dialog.getByRole('button', { name: '刪除看板' })).not.toBeInTheDocument();
  const name = (await nameBox.findElement()) as HTMLInputElement;
  // The hold is set before the click, so that the request cannot pass before it. Waiting for
  // `arrived` makes sure that the save is under way when the typing starts.
  const held = await site.hold(viewEndpoints.board.make);
  await save.click();
  await held.arrived();
  // Text that is typed now would be lost when the dialog closes.
  name.focus();
  await userEvent.keyboard('太晚');
  // The keys must have had no effect, although the field was asked to take the focus.
  expect(name.value).toBe('書籍');
  await expect.element(dialog.getByRole('button', { name: '儲存中…' })).toBeDisabled();
  await dialog.getByRole('button', { name: '取消' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The answer comes through after the dialog has gone. It must not add 'saved' after 'closed'.
  await held.release();
  expect(ended).toEqual(['closed']);
});

test('a view is deleted after a question', async () => {
  const { site, ended } = await openBox(SEEDED_VIEWS.picks);
  const remove = dialog.getByRole('button', { name: '刪除看板' });
  await remove.click();
  const question = dialog.getByRole('group', { name: '確定刪除看板「選書」？' });
  await expect.element(question.getByText('資料表「書籍」和它的資料不會刪除。')).toBeVisible();
  await expectAccessible();
  // The focus starts on 取消, so a hasty Enter deletes nothing. The first Enter goes back to the
  // delete button, and the second, pressed there, asks again.
  await expect.element(question.getByRole('button', { name: '取消' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(remove).toHaveFocus();
  await userEvent.keyboard('{Enter}');

  const deletes = { method: 'DELETE', path: viewEndpoints.board.delete.path, times: 1 } as const;
  await site.disturb({ ...deletes, answer: { status: 500 } });
  // Only one DELETE is set to fail. If the double click sent two, the second would not meet that
  // failure and could delete the view.
  await question.getByRole('button', { name: '刪除' }).dblClick();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('無法刪除這個看板，請再試一次。');
  // After the failure the pressed button stays disabled. The way to try again is 取消 and then a new
  // question.
  await expect.element(question.getByRole('button', { name: '刪除' })).toBeDisabled();
  await question.getByRole('button', { name: '取消' }).click();
  await remove.click();
  // This time the response is lost, and the view must still be reported as deleted before the
  // dialog closes.
  await site.disturb({ ...deletes, loseResponse: true });
  await question.getByRole('button', { name: '刪除' }).click();
  await expect.poll(() => ended).toEqual(['deleted 選書', 'closed']);
});

test('a person who may change nothing can still rate the template of the view', async () => {
  // Makes a view from the first template on offer and returns its id. The `!` relies on the seed
  // holding at least one template for boards.
  const madeFromTemplate = async (http: HttpClient) => {
    const [card] = await readViewTemplates(http, 'board');
    const start = {
      name: '我的',
      place: 'private',
      shared_template_id: card!.id,
    };
    const { view } = await makeViewFromTemplate(http, 'board', start);
    return view.id;
  };
  // Both rights are taken away, so the name is disabled and the buttons to save and delete are
  // missing. The rating has to work all the same.
  const { site } = await openBox(madeFromTemplate, { can_edit: false, can_delete: false });
  await expect.element(nameBox).toBeDisabled();
  await expect.element(save).not.toBeInTheDocument();
  await expect.element(dialog.getByRole('button', { name: '刪除看板' })).not.toBeInTheDocument();
  await dialog.getByRole('button', { name: '好評' }).click();
  await expect.poll(() => site.askedFor(templateRatingEndpoint)).toHaveLength(1);
  // The pressed state proves that the new rating also came back to the card, beyond the one
  // request that was sent.
  await expect.element(dialog.getByRole('button', { name: '好評' })).toHaveAttribute('aria-pressed', 'true');
});
