import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { viewSourceTables } from '@velmora/core/table-view/new-row-views';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { SavedView } from '@velmora/core/table-view/view-requests';
import { newViewLabel } from '@velmora/core/table-view/view-words';
import {
  useTableList,
  useTableListLoaded,
  useTableListProjects,
  useTableListTables,
} from '@velmora/hooks/custom-table/use-table-list';
import type { NewTablePartsSource } from '@velmora/hooks/table-view/making/new-table-parts';
import type { ViewMakeFlow } from '@velmora/hooks/table-view/making/view-make-flow';
import type { ViewMaking as Making } from '@velmora/hooks/table-view/making/view-making';
import { Fragment, type ReactNode } from 'react';
import { NewTableBox } from './new-table-box';
import { SourceChoiceDialog } from './source-choice-dialog';
import { TemplateStartBox } from './template-start-box';

type UnsavedStep = Extract<Making['step'], { kind: 'unsaved' }>;

export interface ViewMakingProps<Kind extends TableViewKind> extends NewTablePartsSource {
  /** From `useViewMaking`. */
  making: Making;
  /** From `useViewMakeFlow`. */
  flow: ViewMakeFlow<Kind>;
  /** What the kind is called. */
  word: string;
  /** The kind whose templates are offered. Without it there are none to start from. */
  templates?: Kind;
  /**
   * Draws the kind's settings of a view that is not saved yet, on the step's table. `openedOn` is that table before
   * a save that changed it too, else null.
   */
  renderBox: (
    step: UnsavedStep,
    close: () => void,
    onSaved: (made: SavedView<Kind>, openedOn: CustomTable | null) => void,
  ) => ReactNode;
}

/** What 新增看板, 新增行事曆 and 新增資料集 open, one box for each step of the making. */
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

function SourceChoice<Kind extends TableViewKind>({ making, word, templates }: ViewMakingProps<Kind>) {
  const tableList = useTableList();
  return (
    <SourceChoiceDialog
      title={newViewLabel(word)}
      tables={viewSourceTables(useTableListTables(tableList))}
      tablesFailed={!useTableListLoaded(tableList)}
      projects={useTableListProjects(tableList)}
      word={word}
      onNewTable={making.chooseNewTable}
      onPick={making.chooseTable}
      onTemplate={templates && making.chooseTemplate}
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
      onSaved={(made) => void flow.takeMadeTable(made)}
      onSavedAway={(made) => void flow.listMadeTable(made)}
      onClose={making.close}
    />
  );
}

function TemplateStart<Kind extends TableViewKind>({ making, flow, templates }: ViewMakingProps<Kind>) {
  const projects = useTableListProjects(useTableList());
  return (
    templates && (
      <TemplateStartBox<Kind>
        kind={templates}
        projects={projects}
        send={flow.makeFromTemplate}
        onMade={flow.takeMadeFromTemplate}
        onClose={making.close}
      />
    )
  );
}

function Unsaved<Kind extends TableViewKind>({
  making,
  flow,
  renderBox,
  step,
}: ViewMakingProps<Kind> & { step: UnsavedStep }) {
  // The page may have read the table again since it was picked.
  const table = useTableListTables(useTableList()).find(({ id }) => id === step.table.id) ?? step.table;
  return (
    <Fragment key={`new:${table.id}`}>
      {renderBox(
        { ...step, table },
        making.close,
        (made, openedOn) => void flow.takeMadeView(made, openedOn),
      )}
    </Fragment>
  );
}
