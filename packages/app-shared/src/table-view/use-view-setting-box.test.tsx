/*
 * Checks in a running app how the address, the settings dialog and the creation of a board work
 * together. `Page` takes the place of a real page: it joins the hooks with the view list and the
 * table list, and renders `Box` for an opened view or for one that is not saved yet. `Box` is a
 * reduced settings dialog around the real permission and layout parts, so that reading, changing
 * and saving run through the real stores. The tests follow the state through plain texts, such as
 * the step of the creation and the name of the picked view.
 */
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { viewSettingPath } from '@velmora/core/table-view/view-setting-path';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import {
  useTableList,
  useTableListReads,
  useTableListTables,
} from '@velmora/hooks/custom-table/use-table-list';
import { useViewMakeFlow } from '@velmora/hooks/table-view/making/use-view-make-flow';
import {
  createFieldLayoutPart,
  type FieldLayoutPart,
} from '@velmora/hooks/table-view/settings-box/layout/field-layout-part';
import { useFieldLayout } from '@velmora/hooks/table-view/settings-box/layout/use-field-layout';
import {
  createFieldPermissionPart,
  useFieldPermissionPart,
  type FieldPermissionPart,
} from '@velmora/hooks/table-view/settings-box/permission/field-permission-part';
import type { ViewBoxCallbacks } from '@velmora/hooks/table-view/settings-box/open-view-box';
import { useViewBoxState } from '@velmora/hooks/table-view/settings-box/use-view-box-state';
import { useViewBoxOpening } from '@velmora/hooks/table-view/settings-box/use-view-box-opening';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { useEffect, useState } from 'react';
import { expect, test } from 'vitest';
import { useStore } from 'zustand';
import {
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { useViewMaking } from './use-view-making';
import { useViewSettingBox } from './use-view-setting-box';

interface BoxProps {
  /**
   * Null for a board that is not saved yet.
   */
  view: BoardView | null;
  table: CustomTable;
  openTab: string | null;
  onSaved?: ViewBoxCallbacks<'board'>['onSaved'];
  onClose: () => void;
}

/** The settings of a board with 視圖欄位 and 欄位權限. */
function Box({ view, table, openTab, onSaved = () => {}, onClose }: BoxProps) {
  const { basis, box, sections } = useViewBoxOpening({
    kind: 'board',
    view,
    table,
    openTab,
    sections(parts) {
      // The basis holds these reads as `permissionReads`, but the part takes them as `reads`.
      const lists = createFieldPermissionPart({ ...parts.basis, reads: parts.basis.permissionReads });
      const layout = createFieldLayoutPart(parts.basis);
      // `Box` shows all panels below each other and reads no tab, so both sections can share this
      // one.
      const tab = { value: '', label: '' };
      return [
        { tab, part: lists, write: lists.write, panel: () => <Lists part={lists} /> },
        {
          tab,
          part: layout,
          write: layout.write,
          panel: () => <Layout part={layout} fields={parts.basis.fields} />,
        },
      ];
    },
    onSaved,
    onDeleted() {},
    onPublished() {},
    onClose,
  });
  const { canSave, dirty } = useViewBoxState(box, basis);
  // Handed to each panel below, although the two panels here take no argument.
  const live = useStore(basis.live);
  return (
    <section aria-label={view?.name ?? '新的看板'}>
      {sections.map(({ panel }, at) => (
        <div key={at}>{panel(live)}</div>
      ))}
      <p>{dirty && '已變更'}</p>
      <button type="button" disabled={!canSave} onClick={box.save.getState().request}>
        儲存
      </button>
    </section>
  );
}

/**
 * Writes the status of the read, followed by 有欄位 if there are entries. A loaded list gives `ready
 * 有欄位`, the text that the first test waits for.
 */
function Lists({ part }: { part: FieldPermissionPart }) {
  const { status, entries } = useFieldPermissionPart(part);
  return <p>{`${status} ${entries.length > 0 ? '有欄位' : ''}`}</p>;
}

function Layout({ part, fields }: { part: FieldLayoutPart; fields: FieldListStore }) {
  const { items, hide } = useFieldLayout(part.store, fields, true);
  // Cards without a `field` are skipped, so the table needs at least one field of its own. Without
  // one, the render would still pass and the click would throw.
  const first = items.find((item) => item.kind === 'card' && item.field)!;
  return (
    <button type="button" onClick={() => hide(first.key)}>
      隱藏第一個欄位
    </button>
  );
}

function Page() {
  const { data } = useViewList('board');
  const tableList = useTableList();
  const { ensureLoaded } = useTableListReads(tableList);
  // `void` drops the promise, because React takes whatever an effect returns as its cleanup
  // function.
  useEffect(() => void ensureLoaded(), [ensureLoaded]);
  const tables = useTableListTables(tableList);
  const [picked, setPicked] = useState('');

  // A fixed home path, by which the first test recognises that the dialog was closed.
  const box = useViewSettingBox('board', () => '/board/home');
  // The flow passes the id of the created view to `setPicked`. The text at the top looks that id
  // up in the view list, so the name appears only when the view is both picked and listed.
  const flow = useViewMakeFlow('board', setPicked);
  const making = useViewMaking();
  const view = box.viewBeingEdited;
  // While no view is open, the id to compare with is undefined, no table matches and `Box` is not
  // rendered.
  const table = tables.find(({ id }) => id === view?.custom_table_id);

  return (
    <main>
      <p>{`${making.step.kind}，${data?.data.find(({ id }) => id === picked)?.name ?? '沒有選取'}`}</p>
      <button type="button" onClick={making.openSourceChoice}>
        新增看板
      </button>
      <button
        type="button"
        onClick={() => making.chooseTable(tables.find(({ id }) => id === SEEDED_TABLES.books)!)}
      >
        選擇書籍
      </button>
      <button type="button" onClick={() => box.open({ id: SEEDED_VIEWS.picks })}>
        看板設定
      </button>
      {view && table && (
        <Box key={view.id} view={view} table={table} openTab={box.openTab} onClose={box.close} />
      )}
      {making.step.kind === 'unsaved' && (
        <Box
          view={null}
          table={making.step.table}
          openTab={null}
          onSaved={flow.takeMadeView}
          onClose={making.close}
        />
      )}
    </main>
  );
}

test('the address opens the settings of a view on the tab that it names', async () => {
  // The address carries a tab here, and the permission list is read without any click. The
  // reopening further down has no tab in its address.
  const at = `${viewSettingPath('board', SEEDED_VIEWS.picks)}?tab=field-permission`;
  const { screen, site, path, router } = await openApp({ app: Page, at, seed: ['customData'] });
  const box = screen.getByRole('region', { name: '選書' });
  await expect.element(box.getByText('ready 有欄位')).toBeVisible();

  await box.getByRole('button', { name: '隱藏第一個欄位' }).click();
  await expect.element(box.getByText('已變更')).toBeVisible();
  await box.getByRole('button', { name: '儲存' }).click();
  // Closing is seen in the address first: `box.close` writes the home path, and the dialog
  // disappears because the address no longer names a view.
  await expect.poll(path).toBe('/board/home');
  await expect.element(box).not.toBeInTheDocument();
  await expect.poll(() => site.askedFor(viewEndpoints.board.save)).toHaveLength(1);

  await screen.getByRole('button', { name: '看板設定' }).click();
  // `open` writes the address without a tab, so the permissions are not read this time and the
  // status stays `idle`.
  await expect.element(box.getByText('idle')).toBeVisible();
  // Opening adds an entry to the history instead of replacing one, so a single step back leaves
  // the settings.
  await router.navigate(-1);
  await expect.element(box).not.toBeInTheDocument();
});

test('a new view is listed and picked, and a change of the address closes the dialog for creating one', async () => {
  const { screen, router } = await openApp({ app: Page, at: '/board', seed: ['customData'] });
  await screen.getByRole('button', { name: '新增看板' }).click();
  await expect.element(screen.getByText('source-choice，沒有選取')).toBeVisible();
  await router.navigate('/board/other');
  await expect.element(screen.getByText('none，沒有選取')).toBeVisible();

  // The source choice is closed at this point. The button calls `chooseTable` directly, which
  // leads straight to the `unsaved` step and so to the dialog of a new board.
  await screen.getByRole('button', { name: '選擇書籍' }).click();
  await screen.getByRole('region', { name: '新的看板' }).getByRole('button', { name: '儲存' }).click();
  // Two results in one text: the step is back at `none`, and the created view was found in the
  // list under the picked id.
  await expect.element(screen.getByText('none，書籍')).toBeVisible();
});
