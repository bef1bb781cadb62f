import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import {
  readNodeInput,
  type NodeInput,
  type NodePreview,
} from '@velmora/core/workflow/node-form/node-form-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createExpressionPreview } from './expression-preview';

type Values = Readonly<Record<string, unknown>>;

export interface FollowedNode {
  workflowId: string;
  /** Empty if no node is open. */
  nodeName: string;
  nodeType: string;
  isTrigger: boolean;
  /** The edited values of its form. */
  values: Values;
  pinData: Values | undefined;
  /** Must be another object after each save, because the site only knows a new node and its connections after that. */
  saved: object | null;
  /** The id of the shown run once it has ended, because the node may have got other input from it. */
  endedRun: string | null;
}

/** `files` contains the files of each item, in the same order as the items. */
export interface FieldPreviewsState extends NodePreview, NodeInput {
  /** Whether the input of the node was read. Without it, nobody knows whether the node has any. */
  isInputRead: boolean;
  /** Whether the input or the results are being read. */
  loading: boolean;
  /** Must be called with the open node, and again whenever one of its values here changes. */
  follow(node: FollowedNode): void;
  dispose(): void;
}

const NO_INPUT: NodeInput = { items: [], files: [] };
const NO_PINS: Values = Object.freeze({});

/** The results of the Expressions in the open node, evaluated with the first item that really reaches it. */
export function createFieldPreviews({
  http,
  timers = systemTimers,
}: {
  http: HttpClient;
  timers?: Timers;
}): StoreApi<FieldPreviewsState> {
  const preview = createExpressionPreview({ http, timers });
  const reads = createLatestGate();
  let followed: FollowedNode | null = null;
  let isReading = false;

  const store = createStore<FieldPreviewsState>((set, get) => {
    const watchFields = () => {
      // Without an item, an Expression would show a wrong result until the input has been read.
      if (!followed?.nodeName || isReading) return;
      const { workflowId, nodeName, nodeType, values, pinData = NO_PINS } = followed;
      const { items, files } = get();
      const watch = { workflowId, nodeName, nodeType, fields: values, item: items[0] ?? {}, pinData };
      preview.getState().watch(files[0] ? { ...watch, binary: files[0] } : watch);
    };

    const readInput = async (
      { workflowId, nodeName, isTrigger, pinData = NO_PINS }: FollowedNode,
      isOther: boolean,
    ) => {
      const isNewest = reads.begin();
      isReading = nodeName !== '' && !isTrigger;
      // The items of the previous node do not apply to this one.
      set({ ...(isOther && { ...NO_INPUT, isInputRead: !isReading }), loading: isReading });
      if (!isReading) return;

      const input = await readNodeInput(http, workflowId, nodeName, pinData).catch(() => null);
      if (!isNewest()) return;
      isReading = false;
      set({ ...(input ?? NO_INPUT), isInputRead: input !== null, loading: false });
      watchFields();
    };

    return {
      ...NO_INPUT,
      isInputRead: false,
      values: {},
      errors: {},
      loading: false,

      follow(node) {
        const before = followed;
        followed = node;
        const isOther = before?.nodeName !== node.nodeName || before.workflowId !== node.workflowId;
        if (isOther) preview.getState().dispose();
        if (isOther || before.saved !== node.saved || before.endedRun !== node.endedRun)
          void readInput(node, isOther);
        watchFields();
      },

      dispose() {
        reads.begin();
        followed = null;
        preview.getState().dispose();
      },
    };
  });

  preview.subscribe(({ values, errors, loading }) => store.setState({ values, errors, loading }));
  return store;
}
