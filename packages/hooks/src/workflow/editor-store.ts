import { serverMessage } from '@velmora/core/http/failure-lines';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { parseExactJson, printExactJson } from '@velmora/core/json/long-number';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { EMPTY_GRAPH, type WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { NodeType, NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { RUN_FAILED, RUN_OTHER_GRAPH } from '@velmora/core/workflow/run/run-words';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import {
  readNodeTypes,
  readWorkflow,
  SavedElsewhere,
  saveWorkflowGraph,
  setWorkflowActive,
  updateWorkflow,
} from '@velmora/core/workflow/workflow-requests';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createGraphStore, type GraphStore, withOwnNodes } from './graph/graph-store';

export const NOT_OPENED = '這個工作流打不開，請再試一次。';
export const NOT_FOUND = '找不到這個工作流，或你沒有權限打開它。';
export const SAVE_FAILED = '儲存失敗，請再試一次。';
export const SAVED_ELSEWHERE = '這個工作流剛才在別處存過。再存一次會蓋過那一版，它仍留在「版本紀錄」裡。';
export const RUN_OVER_SAVED_ELSEWHERE =
  '這個工作流剛才在別處存過，所以沒有執行。再執行一次，會先用畫面上的流程圖蓋過那一版，它仍留在「版本紀錄」裡。';
export const WORKFLOW_GONE =
  '這個工作流已被刪除，或不再和你分享。要留下這些節點，請複製它們，再貼到別的工作流。';
const RENAME_FAILED = '改名字失敗。';
export const SWITCH_FAILED = '切換啟用失敗。';

/** "save" is the button 「儲存」. "run" is any action that saves the graph before running it. */
export type SavePurpose = 'save' | 'run';

export interface EditorState {
  /** The open workflow as it is saved. `graph` contains the edited graph. */
  workflow: WorkflowRecord | null;
  /** The id of the workflow that is open or being opened. While it is read, `workflow` is still the previous one. */
  openId: string | null;
  /** The same store for as long as the editor exists. */
  graph: GraphStore;
  nodeTypes: readonly NodeType[];
  /** Whether the last attempt to read the node types failed. */
  typesFailed: boolean;
  /**
   * While a workflow is read, the previous one is still shown. It must not be edited, because the edits would be lost
   * without a question.
   */
  loading: boolean;
  saving: boolean;
  /** The last error of the open workflow, or an empty text. */
  error: string;
  /** Set if the site has refused to create the open workflow. */
  notCreated: { line: string; tryAgain(): void } | null;

  /** If it is called several times, the last workflow is opened. */
  open(id: string): Promise<void>;
  /** Opens a workflow that the site has not created yet. It has an early id (`earlyIds`). */
  openNew(record: WorkflowRecord): void;
  /** Opens the workflow of the address, unless it was the last one that was opened. */
  followAddress(id: string | null): void;
  close(): void;
  /**
   * Reads the open workflow again, for example after its permissions have changed. If another window has saved a newer
   * graph, it is shown too, unless unsaved work would be lost.
   */
  refresh(): Promise<void>;

  /**
   * Returns whether the site has the graph as it was when the save began. If another window has saved a newer
   * graph, the person is warned first, and it is only overwritten when they do the same again. After a warning
   * for a save, a run warns once more.
   *
   * A run needs this even if there is nothing to save, because it uses the graph of the site. If another window has saved
   * that one, it is shown instead of being run, unless unsaved work would be lost.
   */
  save(purpose?: SavePurpose): Promise<boolean>;
  /** Resolves to the reason if the site refuses the name, and otherwise to null. */
  rename(name: string): Promise<string | null>;
  toggleActive(): Promise<void>;
  /** Applies a workflow that the site has returned. */
  applyWorkflow(record: WorkflowRecord): void;

  /** Reads the node types if necessary. Returns whether they are known. */
  nodeTypesRead(): Promise<boolean>;
  typeOf: NodeTypeLookup;

  /** Whether the person sees this workflow and has not opened the next one, which may still be being read. */
  isOpen(id: string): boolean;
  /** Shows why something has failed for this workflow. If it is no longer open, a toast names it. */
  tellRefusal(workflow: Pick<WorkflowRecord, 'id' | 'name'>, reason: string): void;
  /** Shows an error. The returned function removes it, unless another one is shown by then. */
  showError(message: string): () => void;
  dismissError(): void;
}

export type EditorStore = StoreApi<EditorState>;

export interface EditorStoreParts {
  http: HttpClient;
  /**
   * Called with every workflow that a write returns, even if it is no longer open, and with the open one when it was
   * read.
   */
  onWorkflow(record: WorkflowRecord): void;
  /** Whether text typed beside the canvas would be lost if another graph was shown. */
  hasTypedWork?(): boolean;
  /** Whether the app is still on the screen. */
  isShown?(): boolean;
}

/** Null if the workflow was never saved. */
type SavedGraph = WorkflowRecord['graph'];

const isSeenBy = (seen: SavedGraph | undefined) => (saved: SavedGraph) =>
  seen === undefined || holdsSameData(seen, saved);

/** The graph as the site returns it. Values that are undefined are not sent. */
const asSavedGraph = (graph: WorkflowGraph) => parseExactJson(printExactJson(graph)!) as WorkflowGraph;

/**
 * Each write returns the whole workflow. They are sent one after another, so that no older response comes after a newer
 * one. A write may still be running when the person leaves the app and returns, so all visits share this.
 */
const inTurn = createOneAfterAnother<string>();

/** The workflow that is open in the workflow app. */
export function createEditorStore({
  http,
  onWorkflow,
  hasTypedWork,
  isShown = () => true,
}: EditorStoreParts): EditorStore {
  const types = new Map<string, NodeType>();
  const typeOf: NodeTypeLookup = (name) => types.get(name);
  const graph = createGraphStore({ typeOf });

  const opens = createLatestGate();
  let typesRead: Promise<boolean> | null = null;
  let runningSaves = 0;
  let runningRenames = 0;
  /**
   * The graph of the site, as this window has read or saved it last. If the site has another one, another window has
   * saved it. Undefined for a new workflow, which no other window knows.
   */
  let seen: SavedGraph | undefined;
  /** Graphs of this window whose save got no response. */
  let maybeSaved: SavedGraph[] = [];
  /** Graphs of other windows that the person was warned about, but has not seen. By the action that showed the warning. */
  let warnedAbout: Record<SavePurpose, SavedGraph[]> = { save: [], run: [] };
  /** Must be called before the graph is drawn. */
  const noteSeen = (saved: SavedGraph | undefined) => {
    seen = saved && withOwnNodes(saved);
    maybeSaved = [];
    warnedAbout = { save: [], run: [] };
  };
  /**
   * For a save of the open workflow: whether it may overwrite the graph on the site. If not, the same action may do so
   * after its warning.
   */
  const replaceRule = (purpose: SavePurpose, sending: SavedGraph) => {
    const warned = warnedAbout[purpose];
    // If a response was lost, the site may already have the graph that is being sent.
    const known = seen === undefined ? null : [seen, sending, ...maybeSaved, ...warned];
    return (newest: SavedGraph): boolean => {
      if (!known || known.some((each) => holdsSameData(each, newest))) return true;
      warned.push(newest);
      return false;
    };
  };

  let writes = 0;
  const write = <Result>(id: string, request: () => Promise<Result>) =>
    inTurn(() => {
      writes += 1;
      return request();
    }, earlyIds.firstId(id));

  /** Reads the workflow after all running writes. Otherwise the response could lack a save that ends later. */
  const readAfterWrites = async (id: string, isWanted: () => boolean): Promise<WorkflowRecord> => {
    await inTurn(() => undefined, earlyIds.firstId(id));
    const before = writes;
    const record = await readWorkflow(http, id);
    return writes === before || !isWanted() ? record : readAfterWrites(id, isWanted);
  };

  return createStore<EditorState>((set, get) => {
    /** The returned function tells whether the same workflow is still open. */
    const watchOpening = () => {
      const { loadCount } = graph.getState();
      return () => graph.getState().loadCount === loadCount;
    };
    const reasonOf = (error: unknown, words: string) =>
      failureOf(error)?.status === 404 ? WORKFLOW_GONE : serverMessage(error, words);
    /** An error about the graph is removed when the graph is edited. */
    const endErrorWithGraph = () => {
      const { error } = get();
      const unsubscribe = graph.subscribe((now, before) => {
        if (now.graph === before.graph) return;
        unsubscribe();
        if (get().error === error) set({ error: '' });
      });
    };

    /** Shows the graph of the site if another window has saved it, unless unsaved work would be lost. */
    const showNewer = (record: WorkflowRecord) => {
      if (!isSeenBy(seen)(record.graph) && !graph.getState().isDirty && !hasTypedWork?.()) {
        noteSeen(record.graph);
        graph.getState().setGraph(record.graph ?? EMPTY_GRAPH, record.id);
      }
      get().applyWorkflow(record);
    };
    /**
     * Whether a run may use the graph of the site. If another window has saved one that the person has not seen, it is
     * shown instead. The person may open another workflow meanwhile.
     */
    const mayRunSaved = async (id: string, isStillOpen: () => boolean): Promise<boolean> => {
      const wasSeen = isSeenBy(seen);
      const record = await readAfterWrites(id, isStillOpen).catch(() => null);
      // If the read has failed, nothing tells against the run.
      if (!record || wasSeen(record.graph)) return true;
      if (isStillOpen()) {
        // A save of this graph may have ended during the read.
        if (isSeenBy(seen)(record.graph)) return true;
        showNewer(record);
      }
      get().tellRefusal(record, RUN_OTHER_GRAPH);
      return false;
    };

    return {
      workflow: null,
      openId: null,
      graph,
      nodeTypes: [],
      typesFailed: false,
      loading: false,
      saving: false,
      error: '',
      notCreated: null,

      async open(id) {
        const isNewest = opens.begin();
        set({ openId: id, loading: true, error: '', notCreated: null });
        try {
          const record = await readAfterWrites(id, isNewest);
          if (!isNewest()) return;
          noteSeen(record.graph);
          graph.getState().setGraph(record.graph ?? EMPTY_GRAPH, record.id);
          // A new workflow may have been opened by its early id.
          set({ openId: record.id, workflow: record, loading: false });
          onWorkflow(record);
        } catch (error) {
          if (!isNewest()) return;
          graph.getState().setGraph(EMPTY_GRAPH);
          const isRefused = [403, 404].includes(failureOf(error)?.status ?? 0);
          set({ workflow: null, loading: false, error: isRefused ? NOT_FOUND : NOT_OPENED });
        }
      },

      openNew(record) {
        const isNewest = opens.begin();
        graph.getState().setGraph(EMPTY_GRAPH, record.id);
        noteSeen(undefined);
        set({ openId: record.id, workflow: record, loading: false, error: '', notCreated: null });
        void earlyIds.whenCreated(record.id).then(async (id) => {
          const { workflow } = get();
          if (!isNewest() || !workflow) return;
          set({ openId: id, workflow: { ...workflow, id }, error: '', notCreated: null });
          const isStillOpen = watchOpening();
          const created = await readAfterWrites(id, isStillOpen).catch(() => null);
          if (!created || !isStillOpen()) return;
          noteSeen(created.graph);
          get().applyWorkflow(created);
        });
      },

      followAddress(id) {
        if (id === null) get().close();
        else if (id !== get().openId) void get().open(id);
      },

      close() {
        opens.begin();
        graph.getState().setGraph(EMPTY_GRAPH);
        set({ workflow: null, openId: null, loading: false, error: '', notCreated: null });
      },

      async refresh() {
        const id = get().workflow?.id;
        if (id === undefined) return;
        const isStillOpen = watchOpening();
        const record = await readAfterWrites(id, isStillOpen).catch(() => null);
        if (!record || !isStillOpen()) return;
        showNewer(record);
      },

      async save(purpose = 'save') {
        const { workflow, tellRefusal } = get();
        if (!workflow) return false;
        const { id } = workflow;
        const isStillOpen = watchOpening();
        if (!graph.getState().isDirty) return purpose === 'save' || mayRunSaved(id, isStillOpen);

        runningSaves += 1;
        set({ saving: true, error: '' });
        try {
          return await write(id, async () => {
            if (!isStillOpen()) {
              if (purpose === 'run') tellRefusal(workflow, RUN_FAILED);
              return false;
            }
            // An earlier save may have sent all changes.
            if (!graph.getState().isDirty) return true;
            const sent = graph.getState().graph;
            const endSending = graph.getState().markSending();
            const asSaved = asSavedGraph(sent);
            const mayReplace = replaceRule(purpose, asSaved);
            const record = await saveWorkflowGraph(http, id, sent, mayReplace).catch((error: unknown) => {
              if (isStillOpen()) {
                if (mayHaveBeenDone(error)) maybeSaved.push(asSaved);
                else endSending();
              }
              throw error;
            });
            onWorkflow(record);
            if (!isStillOpen()) return true;
            noteSeen(record.graph ?? asSaved);
            set({ workflow: record });
            graph.getState().markSaved(sent);
            return true;
          });
        } catch (error) {
          const status = failureOf(error)?.status;
          const savedElsewhere = purpose === 'run' ? RUN_OVER_SAVED_ELSEWHERE : SAVED_ELSEWHERE;
          const isNewer = error instanceof SavedElsewhere;
          tellRefusal(workflow, isNewer ? savedElsewhere : reasonOf(error, SAVE_FAILED));
          if (status === 422 && isStillOpen()) endErrorWithGraph();
          return false;
        } finally {
          runningSaves -= 1;
          set({ saving: runningSaves > 0 });
        }
      },

      async rename(given) {
        const { workflow, applyWorkflow, isOpen } = get();
        const name = given.trim();
        // Until a running rename has ended, going back to the old name is a change too.
        const isSame = name === workflow?.name && runningRenames === 0;
        if (!workflow || name === '' || isSame) return null;
        const { id } = workflow;

        runningRenames += 1;
        set({ error: '' });
        try {
          const rename = write(id, () =>
            updateWorkflow(http, id, { name }).catch((error: unknown) => {
              // The site has not created the workflow yet. The next try to create it sends this name, and the next
              // write may begin that try.
              if (earlyIds.isAwaited(id) && get().workflow?.id === id)
                set({ workflow: { ...workflow, name } });
              throw error;
            }),
          );
          applyWorkflow(await pageUnsavedWork.untilSaved(rename));
          return null;
        } catch (error) {
          const reason = reasonOf(error, RENAME_FAILED);
          if (!isOpen(id)) return reason;
          if (earlyIds.isAwaited(id)) return null;
          set({ error: reason });
          return reason;
        } finally {
          runningRenames -= 1;
        }
      },

      async toggleActive() {
        const { workflow, applyWorkflow, tellRefusal } = get();
        if (!workflow) return;

        set({ error: '' });
        try {
          const { id, is_active: isActive } = workflow;
          applyWorkflow(await write(id, () => setWorkflowActive(http, id, !isActive)));
        } catch (error) {
          tellRefusal(workflow, reasonOf(error, SWITCH_FAILED));
        }
      },

      applyWorkflow(record) {
        // Makes running reads start again, because their response may be older than this record.
        writes += 1;
        onWorkflow(record);
        if (get().workflow?.id === record.id) set({ workflow: record });
      },

      nodeTypesRead() {
        if (get().typesFailed) set({ typesFailed: false });
        typesRead ??= readNodeTypes(http).then(
          (nodeTypes) => {
            for (const type of nodeTypes) types.set(type.name, type);
            set({ nodeTypes });
            graph.getState().redraw();
            return true;
          },
          () => {
            typesRead = null;
            set({ typesFailed: true });
            return false;
          },
        );
        return typesRead;
      },
      typeOf,

      isOpen(id) {
        const { workflow, loading } = get();
        return isShown() && !loading && earlyIds.firstId(workflow?.id ?? '') === earlyIds.firstId(id);
      },
      tellRefusal({ id, name }, reason) {
        if (get().isOpen(id)) set({ error: reason });
        else pageUnsavedWork.offerTypedText('', lateRefusalOf(name, reason));
      },
      showError(message) {
        if (message !== '') set({ error: message });
        return () => {
          if (get().error === message) set({ error: '' });
        };
      },
      dismissError: () => set({ error: '' }),
    };
  });
}
