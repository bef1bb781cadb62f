import { historyField } from '@codemirror/commands';
import { EditorState, type EditorStateConfig } from '@codemirror/state';

/**
 * Passes the undo history of an editor to the one that replaces it. For example, a field that changes from a fixed
 * value to an expression gets another editor, which would otherwise begin without a history:
 *
 *     the old editor is removed: holdHistory(name, state)
 *     the new editor is created: takeHeldHistory(name, config) -> the old text with its history
 *                                then the new text is inserted as a change, which can be undone
 */
let held: { name: string; json: unknown } | null = null;

const CARRIED = { history: historyField };

/** Stores the state of an editor that is being removed. Without a name, only the stored state is deleted. */
export function holdHistory(name: string | undefined, state: EditorState): void {
  held = name ? { name, json: state.toJSON(CARRIED) } : null;
}

/** Returns the stored state for an editor with another configuration. Each state can only be taken once. */
export function takeHeldHistory(name: string | undefined, config: EditorStateConfig): EditorState | null {
  if (!name || held?.name !== name) return null;
  const { json } = held;
  held = null;
  return EditorState.fromJSON(json, config, CARRIED);
}
