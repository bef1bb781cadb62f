/*
 * Draws the middle column of the node window: a sticky head with the tabs and the run error, then
 * the form or the settings, and a sticky footer with the buttons. Field values come from the
 * settings store and go back to it through `setValue`. The previews are worked out from those
 * values together with the pins, the workflow and the run that has ended. Saving and running are
 * left to `parts`, and cancelling to the settings store. The usage line for tool triggers and the
 * compact tabs are small helpers without state of their own.
 */
import { noneWords, loadedRead } from '@velmora/core/async/read';
import { cn } from '@velmora/core/look/cn';
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import { PANE_LABELS } from '@velmora/core/workflow/node-data/pane-widths';
import type { NodeField } from '@velmora/core/workflow/node-form/node-type';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useGraph, useNodeTypeLookup } from '@velmora/hooks/workflow/graph/use-graph';
import { useAiToolUsage } from '@velmora/hooks/workflow/node-form/use-ai-tool-usage';
import { useFieldPreviews } from '@velmora/hooks/workflow/node-form/use-field-previews';
import { useNodeSettings } from '@velmora/hooks/workflow/node-form/use-node-settings';
import { useWorkflowCredentials } from '@velmora/hooks/workflow/node-form/workflow-credentials';
import type { NodeRunView } from '@velmora/hooks/workflow/run/node-run';
import { useRunState } from '@velmora/hooks/workflow/run/use-watched-run';
import { useNodeTypes } from '@velmora/hooks/workflow/use-node-types';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { FOOTER_CLASS } from '@velmora/ui/modal/card-look';
import { NotRead } from '@velmora/ui/status/not-read';
import { ReadLine } from '@velmora/ui/status/read-line';
import { SegmentedTabs, type SegmentedTabsProps } from '@velmora/ui/tabs/segmented-tabs';
import { useEditorStore } from '../../contexts/editor-context';
import { useWorkflowRun } from '../../contexts/run-context';
import { useOverwriteMark } from '../../contexts/use-overwrite-mark';
import { UnsavedGraphContext } from '../fields/box/unsaved-graph-context';
import { FieldList } from '../fields/field-list';
import { NodeErrorSettings } from './node-error-settings';
import { useNamesOnSite } from './use-names-on-site';
import type { NodeWindowParts } from './use-node-window';

/**
 * `as const` keeps the values as literals, so the type of a tab can be 'fields' or 'settings'
 * instead of any string.
 */
const TABS = [
  { value: 'fields', label: '欄位' },
  { value: 'settings', label: '節點設定' },
] as const;

/**
 * One shared array, because a new `[]` in each render would look like changed fields to the hook
 * and the list that receive it.
 */
const NO_FIELDS: readonly NodeField[] = [];

export interface NodeMiddlePaneProps {
  parts: NodeWindowParts;
  workflow: WorkflowRecord;
  node: GraphNode;
  run: Pick<NodeRunView, 'running' | 'error'>;
}

/** The form of the open node and its settings, with the buttons that close the window. */
export function NodeMiddlePane({ parts, workflow, node, run }: NodeMiddlePaneProps) {
  const { settings, saveAndRun, tab, setTab } = parts;
  const editor = useEditorStore();
  // Takes only the handle of the graph store, without a subscription. The `useGraph` calls below
  // re-render the pane when the part that they select changes.
  const { graph } = editor.getState();
  const { type, values, isDirty } = useNodeSettings(settings, graph, useNodeTypeLookup(editor));
  const types = useNodeTypes(editor);
  const isUnsaved = useGraph(graph, (state) => state.isDirty);
  const pinData = useGraph(graph, (state) => state.graph.pinData);
  const credentials = useWorkflowCredentials(workflow.id);
  const fields = type?.fields ?? NO_FIELDS;
  // Also false while the type is unknown, so a trigger counts as an ordinary node until its type
  // has been found.
  const isTrigger = type?.group === 'trigger';
  // `endedRun` is null while a run is going and becomes the id of that run when it ends, so the
  // previews get a changed input at that moment. The pins come from the graph in the editor, not
  // from the workflow record.
  const previews = useFieldPreviews({
    fields,
    names: useNamesOnSite(),
    workflowId: workflow.id,
    nodeName: node.name,
    nodeType: type?.name ?? node.type,
    isTrigger,
    values,
    pinData,
    saved: workflow,
    endedRun: useRunState(useWorkflowRun().runState, (state) =>
      state.run && !isRunGoing(state.run) ? state.run.id : null,
    ),
  });
  const { cancel, setValue } = settings.getState();
  const mark = useOverwriteMark('run');
  // The right to edit alone locks the form. A run that is going blocks only the run button.
  const disabled = !workflow.may_edit;

  // The field list is keyed by node id, so another node gets new inputs and no half-typed text is
  // carried over. The settings tab is unmounted when it is left, and reads its values from the
  // draft again when it returns. In the footer, `mark` is spread before the other props of the run
  // button, so the variant, the disabled state and the handler given here win over it.
  return (
    <section aria-label={PANE_LABELS.middle} className="flex h-full min-w-0 flex-col">
      {/* Errors stay visible, because the button that caused them may be at the end of a long form. */}
      <div className="sticky top-(--window-head) z-10 shrink-0 bg-surface-2">
        <div className="flex h-10 items-center gap-2 border-b border-line px-4">
          <h3 className="font-semibold">{PANE_LABELS.middle}</h3>
          <div className="ml-auto">
            <PaneTabs value={tab} onValueChange={setTab} tabs={TABS} label={PANE_LABELS.middle} />
          </div>
        </div>
        {run.error !== '' && (
          <StatusText
            tone="error"
            role="alert"
            className="max-h-24 overflow-y-auto bg-danger-wash px-4 py-2 wrap-anywhere"
          >
            {run.error}
          </StatusText>
        )}
      </div>
      <div className="grow p-4">
        {/* This stays mounted behind the other tab, because its inputs may contain text that cannot be saved yet,
            such as incomplete JSON. */}
        <div data-test="node-form" className={cn('flex flex-col gap-4', tab !== 'fields' && 'hidden')}>
          {node.type === 'aiToolTrigger' && <AiToolUsageLine workflowId={workflow.id} nodeId={node.id} />}
          {types.state === 'loaded' ? (
            <UnsavedGraphContext value={isUnsaved}>
              <FieldList
                key={node.id}
                fields={fields}
                values={values}
                nodeType={node.type}
                credentials={credentials}
                previews={previews.values}
                errors={previews.errors}
                previewLoading={previews.loading}
                hasInput={previews.hasInput}
                disabled={disabled}
                privateWorkflow={workflow.project === null}
                onChange={setValue}
              />
            </UnsavedGraphContext>
          ) : (
            <NotRead
              read={types}
              reading={
                <StatusText size="xs" className="text-center">
                  還沒有讀到這個節點的欄位。
                </StatusText>
              }
            />
          )}
        </div>
        {tab === 'settings' && (
          <NodeErrorSettings
            settings={settings}
            isTrigger={isTrigger}
            neverRetries={type?.neverRetries === true}
            disabled={disabled}
          />
        )}
      </div>
      <footer role="none" className={cn(FOOTER_CLASS, 'sticky bottom-0 z-10 flex-wrap bg-surface-2')}>
        {isDirty && (
          <p className="mr-auto flex items-center gap-1.5 text-xs text-warning-ink">
            <span className="size-1.5 rounded-full bg-warning" />
            有尚未套用的修改
          </p>
        )}
        <Button variant="quiet" onClick={cancel}>
          取消
        </Button>
        <Button onClick={() => void parts.close()}>儲存</Button>
        <Button
          {...mark}
          variant="run"
          disabled={run.running || disabled}
          onClick={() => void saveAndRun.press()}
        >
          <Icon name="play" />
          {run.running ? '執行中…' : '儲存並執行'}
        </Button>
      </footer>
    </section>
  );
}

/**
 * Built once when the module loads, so each render passes the same object.
 */
const NO_AGENTS = noneWords(
  '還沒有 AI Agent 可以呼叫這個工具。先在 ⋯「更多」的「權限」加上 AI Agent，再到那個 AI Agent 的「工具」分頁加入這個工具。',
);

/** Says how many AI Agents may call the tool that the trigger offers. */
export function AiToolUsageLine({ workflowId, nodeId }: { workflowId: string; nodeId: string }) {
  const count = useAiToolUsage(workflowId, nodeId);
  // Nothing is shown without a count. Only a real 0 brings the hint, because an undefined count
  // does not mean that agents are missing.
  if (count === undefined) return null;
  if (count === 0) return <ReadLine read={loadedRead([])} none={NO_AGENTS} size="xs" />;
  return <StatusText size="xs">{`目前有 ${count} 個 AI Agent 可以呼叫這個工具。`}</StatusText>;
}

/** The tabs in the title bar of a pane. */
export const PaneTabs = <Value extends string>(props: Omit<SegmentedTabsProps<Value>, 'size'>) => (
  <SegmentedTabs {...props} size="small" />
);
