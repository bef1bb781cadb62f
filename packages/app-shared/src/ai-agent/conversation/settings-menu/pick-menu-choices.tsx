/*
 * Turns a `PickMenu` into the choices of a submenu, and passes a pick on only if it changes
 * something.
 */
import { changesThePick, type PickMenu } from '@velmora/core/ai-agent/send-box/menu-pick';
import { SubmenuChoices } from './submenu-items';

export interface PickMenuChoicesProps {
  menu: PickMenu;
  label: string;
  testId: string;
  onPick(value: string): void;
  blockedBy: string | null;
}

/** The list of models, or of Thinking Levels. */
export function PickMenuChoices({ menu, onPick, ...list }: PickMenuChoicesProps) {
  // Shared by all entries: a `testId` of `model` gives each of them `model-item`.
  const testId = `${list.testId}-item`;
  return (
    <SubmenuChoices
      {...list}
      value={menu.shownValue}
      choices={menu.entries.map(({ value, label, description }) => ({
        value,
        label,
        detail: description,
        testId,
      }))}
      onPick={(value) => {
        // A press on a value that changes nothing ends here, so the parent does not have to
        // compare.
        if (changesThePick(menu, value)) onPick(value);
      }}
    />
  );
}
