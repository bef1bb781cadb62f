/*
 * Wraps a select whose picked value belongs to the caller. A choice goes back as a string, since
 * the select may report another type.
 */
import type { PaneTurns } from '@velmora/core/workflow/node-data/pane-turns';
import { SelectGroup } from '@velmora/ui/form/select/select-group';

export interface TurnPickerProps {
  turns: Pick<PaneTurns, 'choices' | 'picked'>;
  onPick: (turn: string) => void;
}

/** Chooses the pass whose items a data pane shows. */
export const TurnPicker = ({ turns, onPick }: TurnPickerProps) => (
  <SelectGroup
    aria-label="選擇要看第幾次執行的資料"
    value={turns.picked}
    options={turns.choices}
    onChange={(turn) => onPick(String(turn))}
  />
);
