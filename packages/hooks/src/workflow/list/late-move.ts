import type { EditorStore } from '../editor-store';
import type { NodeSettingsStore } from '../node-form/node-settings-store';

export interface LateMoveParts {
  editor: EditorStore;
  settings: NodeSettingsStore;
  /** The page's address. It changes with the press, and the editor only with the next draw. */
  address(): string;
  /** Asks the person if the move to this address would lose unsaved work. */
  askBeforeMove(to: string): boolean | Promise<boolean>;
}

/**
 * For a move that has to wait for the site, such as the one to a new workflow. Call it when the wait begins. The
 * returned check tells whether the page may still go to the address: the person may have opened another workflow since,
 * or have gone on working.
 */
export function watchForLateMove({ editor, settings, address, askBeforeMove }: LateMoveParts) {
  const now = () => {
    const { askedFor, graph } = editor.getState();
    const { values, draft } = settings.getState();
    return { address: address(), askedFor, graph: graph.getState().graph, values, draft };
  };
  const before = now();
  const isStillThere = () => {
    const { address: at, askedFor } = now();
    return at === before.address && askedFor === before.askedFor;
  };
  const hasWorked = () => {
    const { graph, values, draft } = now();
    return graph !== before.graph || values !== before.values || draft !== before.draft;
  };

  return async (to: string): Promise<boolean> =>
    isStillThere() && (!hasWorked() || (await askBeforeMove(to))) && isStillThere();
}
