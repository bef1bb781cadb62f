import { hasSameJson } from '@velmora/core/json/has-same-json';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { pinsOfOtherNodes } from '@velmora/core/workflow/graph/pins-of-other-nodes';
import { holdsExpression } from '@velmora/core/workflow/node-form/expression/expression-value';
import { previewNode, type NodePreview } from '@velmora/core/workflow/node-form/node-form-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';

type Values = Readonly<Record<string, unknown>>;

export interface PreviewWatch {
  workflowId: string;
  nodeName: string;
  /** May be empty. */
  nodeType: string;
  /** The values of the node's fields. */
  fields: Values;
  /** What Expressions read as `$json`. */
  item: unknown;
  /** The files of that item, which they read as `$binary`. */
  binary?: unknown;
  /** The pins of the canvas. */
  pinData?: Values | undefined;
}

export interface ExpressionPreviewState extends NodePreview {
  /** Whether the site is being asked. */
  loading: boolean;
  /** Call it with every change of the node's fields, and `dispose` before another node. */
  watch(watch: PreviewWatch): void;
  /** Forgets every result, also one that is on its way. */
  dispose(): void;
}

/** A pause in typing this long asks the site. */
export const PREVIEW_PAUSE_MS = 300;

const NOTHING: NodePreview = { values: {}, errors: {} };

/** What the fields of a node come out as. Only the site works out Expressions, and it does so without running the node. */
export function createExpressionPreview({
  http,
  timers = systemTimers,
}: {
  http: HttpClient;
  timers?: Timers;
}): StoreApi<ExpressionPreviewState> {
  const asks = createLatestGate();
  let taken: PreviewWatch | null = null;
  let stopWaiting = () => {};

  return createStore<ExpressionPreviewState>((set) => {
    const ask = async (watch: PreviewWatch) => {
      const isNewest = asks.begin();
      set({ loading: true });
      const preview = await previewNode(http, watch.workflowId, bodyFor(watch)).catch(() => null);
      // A failed ask is no failed Expression, so it blames no field.
      if (isNewest()) set({ ...(preview ?? { errors: {} }), loading: false });
    };
    const forget = () => {
      stopWaiting();
      asks.begin();
      set({ ...NOTHING, loading: false });
    };

    return {
      ...NOTHING,
      loading: false,

      watch(watch) {
        if (taken && isSameWatch(taken, watch)) return;
        if (!holdsExpression(watch.fields)) forget();
        else {
          stopWaiting();
          stopWaiting = timers.after(PREVIEW_PAUSE_MS, () => void ask(watch));
        }
        taken = watch;
      },

      dispose() {
        taken = null;
        forget();
      },
    };
  });
}

/** The pins are compared as objects, since they may be big. */
const isSameWatch = (one: PreviewWatch, other: PreviewWatch) =>
  one.pinData === other.pinData && hasSameJson({ ...one, pinData: null }, { ...other, pinData: null });

const bodyFor = ({ nodeName, nodeType, fields, item, binary, pinData }: PreviewWatch) => ({
  node_name: nodeName,
  fields,
  item,
  ...(binary !== undefined && { binary }),
  ...(nodeType !== '' && { node_type: nodeType }),
  ...(pinData && { pin_data: pinsOfOtherNodes(pinData, nodeName) }),
});
