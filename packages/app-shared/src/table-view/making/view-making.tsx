import { failedRead, READING, loadedRead } from '@velmora/core/async/read';
import { SOURCE_CHOICE_WORDS } from '@velmora/core/table-view/making/making-words';
import { viewSourceTables } from '@velmora/core/table-view/new-row-views';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { newViewLabel } from '@velmora/core/table-view/view-words';
import {
  useTableList,
  useTableListProjects,
  useTableListReads,
  useTableListTables,
  useTableRightsKnown,
} from '@velmora/hooks/custom-table/use-table-list';
import type { NewTablePartsSource } from '@velmora/hooks/table-view/making/new-table-parts';
import type { ViewMaking as Making } from '@velmora/hooks/table-view/making/view-making';
import { useCallback, useEffect, useState } from 'react';
import type { NewView } from '../use-view-page';
import { ViewBox, type ViewBoxExtension } from '../view-box/view-box';
import { NewTableBox } from './new-table-box';
import { SourceChoiceDialog } from './source-choice-dialog';
import { TemplateStartBox } from './template-start-box';

type UnsavedStep = Extract<Making['step'], { kind: 'unsaved' }>;

export interface ViewMakingProps<Kind extends TableViewKind> extends NewView<Kind>, NewTablePartsSource {
  kind: Kind;
  /** Additional settings of the kind, for a view that is not saved yet. */
  extension?: ViewBoxExtension<Kind>;
}

/** The steps of 新增看板, 新增行事曆 and 新增資料集, with a dialog for each. */
export function ViewMaking<Kind extends TableViewKind>(props: ViewMakingProps<Kind>) {
  switch (props.making.step.kind) {
    case 'none':
      return null;
    case 'source-choice':
      return <SourceChoice {...props} />;
    case 'new-table':
      return <NewTable {...props} />;
    case 'template-start':
      return <TemplateStart {...props} />;
    case 'unsaved':
      return <Unsaved {...props} step={props.making.step} />;
  }
}

/**
 * The tables on which a view can be created. They are read again, because the list of the page may be hours old, and no
 * event reports a new table.
 */
function useViewSources() {
  const store = useTableList();
  const { reload } = useTableListReads(store);
  const tables = useTableListTables(store);
  const isRead = useTableRightsKnown(store);
  const [hasFailed, setFailed] = useState(false);
  const read = useCallback(() => void reload().catch(() => setFailed(true)), [reload]);
  useEffect(read, [read]);
  if (isRead) return loadedRead(viewSourceTables(tables));
  if (!hasFailed) return READING;
  return failedRead(SOURCE_CHOICE_WORDS.tablesFailed, () => {
    setFailed(false);
    read();
  });
}

function SourceChoice<Kind extends TableViewKind>({ making, kind }: ViewMakingProps<Kind>) {
  const word = VIEW_WORDS[kind];
  const tableList = useTableList();
  return (
    <SourceChoiceDialog
      title={newViewLabel(word)}
      tables={useViewSources()}
      projects={useTableListProjects(tableList)}
      word={word}
      onNewTable={making.chooseNewTable}
      onPick={making.chooseTable}
      onTemplate={making.chooseTemplate}
      onClose={making.close}
    />
  );
}

function NewTable<Kind extends TableViewKind>({ making, flow, seed, requires }: ViewMakingProps<Kind>) {
  return (
    <NewTableBox<Kind>
      projects={useTableListProjects(useTableList())}
      seed={seed}
      requires={requires}
      send={flow.makeWithNewTable}
      onSaved={flow.takeMadeTable}
      onSavedAway={flow.listMadeTable}
      onClose={making.close}
    />
  );
}

function TemplateStart<Kind extends TableViewKind>({ making, flow, kind }: ViewMakingProps<Kind>) {
  return (
    <TemplateStartBox<Kind>
      kind={kind}
      projects={useTableListProjects(useTableList())}
      send={flow.makeFromTemplate}
      onMade={flow.takeMadeTable}
      onMadeAway={flow.listMadeTable}
      onClose={making.close}
    />
  );
}

/** A view that is not saved yet can be neither deleted nor published, so these callbacks do nothing. */
const doNothing = () => {};

function Unsaved<Kind extends TableViewKind>({
  making,
  flow,
  kind,
  extension,
  step,
}: ViewMakingProps<Kind> & { step: UnsavedStep }) {
  // The page may have read the table again since it was picked.
  const table = useTableListTables(useTableList()).find(({ id }) => id === step.table.id) ?? step.table;
  return (
    <ViewBox<Kind>
      key={`new:${table.id}`}
      kind={kind}
      {...(extension && { extension })}
      view={null}
      table={table}
      onSaved={flow.takeMadeView}
      onMadeAway={flow.listMadeView}
      onDeleted={doNothing}
      onPublished={doNothing}
      onClose={making.close}
    />
  );
}
