import { hasSameJson } from '@velmora/core/json/has-same-json';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { holdsExpression } from '@velmora/core/workflow/node-form/expression/expression-value';
import { previewNode, type NodePreview } from '@velmora/core/workflow/node-form/node-form-requests';
import { pinsOfOtherNodes } from '@velmora/core/workflow/pinned-data/pinned-data';
import { createStore, type StoreApi } from 'zustand/vanilla';

type Values = Readonly<Record<string, unknown>>;

export interface PreviewWatch {
  workflowId: string;
  nodeName: string;
  nodeType: string;
  /** The values of the node's fields. */
  fields: Values;
  /** The value of `$json` in Expressions. */
  item: unknown;
  /** The files of the item, which are the value of `$binary`. */
  binary?: unknown;
  /** The pinned items of the workflow. */
  pinData?: Values | undefined;
}

export interface ExpressionPreviewState extends NodePreview {
  /** Whether a request is running. */
  loading: boolean;
  /** Must be called whenever the node's fields change. Call `dispose` before using it for another node. */
  watch(watch: PreviewWatch): void;
  /** Drops all results, and ignores running requests. */
  dispose(): void;
}

/** The results are requested after this pause in the typing. */
const PREVIEW_PAUSE_MS = 300;

const NOTHING: NodePreview = { values: {}, errors: {} };

/**
 * The results of the Expressions in a node's fields. Only the site can evaluate them. It does not run the node for
 * that.
 */
export function createExpressionPreview({
  http,
  timers = systemTimers,
}: {
  http: HttpClient;
  timers?: Timers;
}): StoreApi<ExpressionPreviewState> {
  const asks = createLatestGate();
  let watched: PreviewWatch | null = null;
  let stopWaiting = () => {};

  return createStore<ExpressionPreviewState>((set) => {
    const ask = async (watch: PreviewWatch) => {
      const isNewest = asks.begin();
      set({ loading: true });
      const preview = await previewNode(http, watch.workflowId, bodyFor(watch)).catch(() => null);
      // If the request fails, the Expressions may still be right, so no field shows an error.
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
        if (watched && isSameWatch(watched, watch)) return;
        if (!holdsExpression(watch.fields)) forget();
        else {
          stopWaiting();
          stopWaiting = timers.after(PREVIEW_PAUSE_MS, () => void ask(watch));
        }
        watched = watch;
      },

      dispose() {
        watched = null;
        forget();
      },
    };
  });
}

/** The pinned items are compared by identity, because they may be large. */
const isSameWatch = (one: PreviewWatch, other: PreviewWatch) =>
  one.pinData === other.pinData && hasSameJson({ ...one, pinData: null }, { ...other, pinData: null });

const bodyFor = ({ nodeName, nodeType, fields, item, binary, pinData }: PreviewWatch) => ({
  node_name: nodeName,
  fields,
  item,
  ...(binary !== undefined && { binary }),
  ...(nodeType !== '' && { node_type: nodeType }),
  // The node's own pinned data is not needed, and may be large.
  ...(pinData && { pin_data: pinsOfOtherNodes(pinData, nodeName) }),
});
