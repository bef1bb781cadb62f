import { historyField } from '@codemirror/commands';
import { EditorState, type EditorStateConfig } from '@codemirror/state';

/**
 * Passes the undo history of an editor to the one that replaces it. For example, a field that changes from a fixed
 * value to an expression gets another editor, which would otherwise begin without a history:
 *
 *     the old editor is removed: storeHistory(name, state)
 *     the new editor is created: takeStoredHistory(name, config) -> the old text with its history
 *                                then the new text is inserted as a change, which can be undone
 */
let stored: { name: string; json: unknown } | null = null;

const STATE_FIELDS = { history: historyField };

/** Stores the state of an editor that is being removed. Without a name, only the stored state is deleted. */
export function storeHistory(name: string | undefined, state: EditorState): void {
  stored = name ? { name, json: state.toJSON(STATE_FIELDS) } : null;
}

/** Returns the stored state for an editor with another configuration. Each state can only be taken once. */
export function takeStoredHistory(name: string | undefined, config: EditorStateConfig): EditorState | null {
  if (!name || stored?.name !== name) return null;
  const { json } = stored;
  stored = null;
  return EditorState.fromJSON(json, config, STATE_FIELDS);
}
