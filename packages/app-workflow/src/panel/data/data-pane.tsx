import { ITEM_ROOT } from '@velmora/core/workflow/node-data/data-path';
import type { PaneView } from '@velmora/core/workflow/node-data/pane-views';
import { whyNotPinned } from '@velmora/core/workflow/pinned-data/pin-draft';
import type { PinnedItem } from '@velmora/core/workflow/pinned-data/pinned-data';
import { hasFiles, type FilesByItem } from '@velmora/core/workflow/run/run-files';
import { RUN_NODE_UNREAD } from '@velmora/core/workflow/run/run-words';
import { StatusText } from '@velmora/ui/form/status-text';
import { openToWrite } from '@velmora/hooks/shared/open-to-write';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useState, type ReactNode } from 'react';
import { DataEditView, EDIT_VIEW } from './data-edit-view';
import { DataFilesView } from './data-files-view';
import { DataJsonView } from './data-json-view';
import { DataEmptyLine } from './data-notice';
import { PaneNote } from './pane-note';
import { DataPaneTitleBar } from './data-pane-title-bar';
import { DATA_LOADING, DATA_SEARCH_LABEL, DATA_SEARCH_PLACEHOLDER } from './data-pane-words';
import { DataSchemaView } from './data-schema-view';
import { DataTableView } from './data-table-view';
import { OutputTabs } from './output-tabs';
import { useDataPane, useOpenOutput } from './use-data-pane';

export interface DataPaneProps {
  title: string;
  /** The `json` of the items, with one list for each output. */
  itemLists: readonly (readonly unknown[])[];
  /** The files of each item, in the same order. */
  files?: readonly FilesByItem[];
  outputNames?: readonly string[];
  note?: string;
  /** Whether the items are pinned. */
  pinned?: boolean;
  /** True if the site has stored only the first items. */
  truncated?: boolean;
  /** Whether fields can be dragged into the form of a node. */
  draggable?: boolean;
  /** The start of the Expressions for dragged fields. */
  root?: string;
  loading?: boolean;
  view: PaneView;
  onViewChange: (view: PaneView) => void;
  /** The select for the node whose items are shown. */
  picker?: ReactNode;
  /** The select for the pass whose items are shown, if the node has several. */
  turns?: ReactNode;
  /** Renders the 結構 view. It also replaces `picker` and `turns`, because it has its own. */
  renderSchema?: (search: string) => ReactNode;
  onPin?: () => void;
  /** Reads the items again after a failure. */
  onReadAgain?: () => void;
  onUnpin?: () => void;
  /** False until the items are read, because the pin would be empty. */
  canPin?: boolean;
  /**
   * False until the items of all outputs are read, because typed items replace those of one output and the others must
   * be kept.
   */
  canType?: boolean;
  /** Pins typed items in place of those of one output. */
  onEdit?: (items: PinnedItem[], output: number) => void;
}

const NO_FILES: readonly FilesByItem[] = [];
const NO_ITEMS: readonly unknown[] = [];

/** The input or output items of a node, in the view that the person prefers. It fills its parent. */
export function DataPane(props: DataPaneProps) {
  const { title, itemLists, files = NO_FILES, outputNames = [], note = '', view, onViewChange } = props;
  const { pinned = false, truncated = false, draggable = false, loading = false, root = ITEM_ROOT } = props;
  const { picker, turns, renderSchema, canPin = true, canType = true, onPin, onUnpin, onEdit } = props;
  const { onReadAgain } = props;

  const [output, openOutput] = useOpenOutput(itemLists);
  const items = itemLists[output] ?? NO_ITEMS;
  const filesByItem = files[output] ?? [];
  const pane = useDataPane(items, filesByItem, view);
  const [isEditing, setIsEditing] = useState(false);
  const [refusal, setRefusal] = useState({ itemLists, why: '' });

  const edits = isEditing && onEdit !== undefined;
  const hostSchema = pane.shownView === 'schema' ? renderSchema : undefined;
  const leavesFiles = !pinned && hasFiles(files);

  // If there are no items, the note replaces the view, which would only say 「沒有資料」.
  const isEmpty = itemLists.every((each) => each.length === 0);
  const showsNote = note !== '' && !loading && !edits && isEmpty;

  const body = () => {
    if (edits) {
      const save = (typed: PinnedItem[]) => {
        setIsEditing(false);
        onEdit(typed, output);
      };
      return (
        <DataEditView
          items={items}
          leavesFiles={leavesFiles}
          canSave={canType && !loading}
          onSave={save}
          onCancel={() => setIsEditing(false)}
        />
      );
    }
    if (hostSchema) return hostSchema(pane.search);
    if (loading) return <DataEmptyLine>{DATA_LOADING}</DataEmptyLine>;
    if (showsNote && note === RUN_NODE_UNREAD)
      return <PaneNote note={note} onReadAgain={onReadAgain} className="justify-center px-4 py-8" />;
    if (showsNote) return <DataEmptyLine>{note}</DataEmptyLine>;
    const shared = { truncated, draggable, root };
    switch (pane.shownView) {
      case 'table':
        return <DataTableView {...shared} items={pane.found} />;
      case 'json':
        return <DataJsonView {...shared} items={pane.found} whole={items} />;
      case 'schema':
        return <DataSchemaView {...shared} items={items} search={pane.search} />;
      case 'files':
        return <DataFilesView files={filesByItem} truncated={truncated} />;
    }
  };

  return (
    <section aria-label={title} className="flex h-full min-h-0 min-w-0 flex-col bg-surface-4">
      <DataPaneTitleBar
        title={title}
        pinned={pinned}
        pinLeavesFiles={leavesFiles}
        canPin={canPin && !loading}
        canType={canType && !loading}
        onEdit={
          onEdit && !edits
            ? () => {
                const open = () => {
                  // The chosen output stays open, even if a run ends meanwhile.
                  openOutput(output);
                  setIsEditing(true);
                };
                // The brackets of an empty list would stand before what is typed.
                openToWrite(open, EDIT_VIEW, { replaces: items.length === 0 });
              }
            : undefined
        }
        onPin={
          onPin &&
          (() => {
            const why = whyNotPinned(itemLists);
            setRefusal({ itemLists, why });
            if (why === '') onPin();
          })
        }
        onUnpin={onUnpin}
        searching={pane.isSearching}
        onSearch={pane.toggleSearch}
        views={pane.views}
        view={pane.shownView}
        onViewChange={onViewChange}
      />
      {refusal.why && refusal.itemLists === itemLists && (
        <StatusText tone="error" size="xs" role="alert" className="border-b border-line px-4 py-2">
          {refusal.why}
        </StatusText>
      )}
      {!hostSchema && (picker || turns) && (
        <div className="grid shrink-0 auto-cols-fr grid-flow-col gap-2 border-b border-line px-3 py-2">
          {picker}
          {turns}
        </div>
      )}
      {pane.isSearching && (
        <div className="shrink-0 border-b border-line px-3 py-2">
          <TextInput
            type="search"
            autoFocus
            aria-label={DATA_SEARCH_LABEL}
            placeholder={DATA_SEARCH_PLACEHOLDER}
            value={pane.word}
            onChange={(word) => pane.setWord(String(word))}
          />
        </div>
      )}
      {pane.countLine && !edits && !loading && (
        <StatusText size="xs" role="status" className="shrink-0 px-4 py-1.5">
          {pane.countLine}
        </StatusText>
      )}
      {!hostSchema && itemLists.length > 1 && (
        <OutputTabs
          itemLists={itemLists}
          outputNames={outputNames}
          known={!isEmpty || (!loading && note === '')}
          open={output}
          onOpen={openOutput}
        />
      )}
      {!hostSchema && note && !showsNote && (
        <PaneNote note={note} onReadAgain={onReadAgain} className="shrink-0 px-4 py-2" />
      )}
      <div className="flex min-h-0 flex-1 flex-col">{body()}</div>
    </section>
  );
}
