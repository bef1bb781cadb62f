import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import {
  nodeRunFor,
  type NodePlace,
  type NodeRunState,
  type NodeRunStore,
  type NodeRunView,
} from './node-run';

/** What the window of a node shows of its runs, with its two commands. */
export function useNodeRun(
  store: NodeRunStore,
  node: NodePlace | null,
): NodeRunView & Pick<NodeRunState, 'run' | 'pick'> {
  const view = useStore(
    store,
    useShallow((state) => nodeRunFor(state, node)),
  );
  const { run, pick } = store.getState();
  return { ...view, run, pick };
}
