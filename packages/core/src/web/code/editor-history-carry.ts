import { historyField } from '@codemirror/commands';
import { EditorState, type EditorStateConfig } from '@codemirror/state';

/**
 * Carries an undo history over a swap of boxes. A field that turns from a fixed value into an expression is drawn
 * by another box, whose editor would start with nothing to take back:
 *
 *     old box goes: holdHistory(name, state)
 *     new box comes: takeHeldHistory(name, config) -> the old text with its history
 *                    then one change writes the new text, and the swap itself can be taken back
 */
let held: { name: string; json: unknown } | null = null;

const CARRIED = { history: historyField };

/** Puts down what a box held as it goes. One without a name is part of no swap, and ends the one that waits. */
export function holdHistory(name: string | undefined, state: EditorState): void {
  held = name ? { name, json: state.toJSON(CARRIED) } : null;
}

/** What was held under the name, as the state of a box with another configuration. It can be taken once. */
export function takeHeldHistory(name: string | undefined, config: EditorStateConfig): EditorState | null {
  if (!name || held?.name !== name) return null;
  const { json } = held;
  held = null;
  return EditorState.fromJSON(json, config, CARRIED);
}
