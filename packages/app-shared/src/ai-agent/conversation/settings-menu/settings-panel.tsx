/*
 * Shows the settings of the send box in a popover above its button, with one row for each entry of
 * `settings.rows`. The panel stores no setting and no open state: both come in as props, and picks
 * go out through callbacks. For a model or a Thinking Level the pick is reported first, then the
 * focus goes back towards the text box while the popover stays open. The first input in a text box
 * then closes it through `onOpenChange`.
 */
import { SEND_BOX_SETTINGS_WORDS as WORDS } from '@velmora/core/ai-agent/send-box/send-box-settings';
import type { SendBoxSettingsView } from '@velmora/hooks/ai-agent/chat/send-box/use-send-box-settings';
import { isTextBox } from '@velmora/core/web/first-box';
import type { TaskModeToggle } from '@velmora/hooks/ai-agent/chat/send-box/use-task-mode-toggle';
import { focusOpener } from '@velmora/hooks/shared/use-dialog-focus';
import { OutsideTrigger } from '@velmora/ui/menu/outside-trigger';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { useSubmenuList } from '@velmora/ui/menu/use-submenu-list';
import { useEffect, useRef, type RefObject } from 'react';
import { useEnvironmentPlaces } from '../../../environments/use-environment-places';
import { useRefusalToast } from '../../../toast/use-refusal-toast';
import { EnvironmentChoices } from './environment-choices';
import { PickMenuChoices } from './pick-menu-choices';
import { SettingRow } from './setting-row';

export interface SettingsPanelProps extends SendBoxSettingsView {
  /** The button that opens the panel. */
  button: RefObject<HTMLButtonElement | null>;
  buttonId: string;
  open: boolean;
  onOpenChange(open: boolean): void;
  taskMode: TaskModeToggle;
  onChooseModel(model: string): void;
  onChooseThinkingLevel(level: string): void;
  onCreateEnvironment(): void;
  /**
   * Null lets the person choose. A text is handed to the Environment, model and Thinking Level
   * choices as `blockedBy`.
   */
  readOnlyReason: string | null;
}

/** Lists all settings for the next message. A row opens its choices, or is a switch. */
export function SettingsPanel({
  button,
  buttonId,
  open,
  onOpenChange,
  settings,
  menus,
  chosen,
  pick,
  taskMode,
  onChooseModel,
  onChooseThinkingLevel,
  onCreateEnvironment,
  readOnlyReason: blockedBy,
}: SettingsPanelProps) {
  const { rowOf } = useSubmenuList(open);
  const showRefusal = useRefusalToast();
  // Without a place for an Environment, `onCreate` stays undefined, so the choices get no way to
  // create one.
  const mayCreate = useEnvironmentPlaces().length > 0;

  // When the person has chosen a model or a Thinking Level, the text box gets the focus, but the panel stays open until
  // they type.
  const rows = useRef<HTMLDivElement>(null);
  // Finds the popover from inside, through the dialog role of an element around the rows. If no
  // such element is found, the focus stays where it is.
  const backToText = () => {
    const panel = rows.current?.closest('[role=dialog]');
    if (panel) focusOpener(panel);
  };
  // The text box lies outside the panel, so the listener sits on the document, which input events
  // reach by bubbling. It exists only while the panel is open, and input in an element that
  // `isTextBox` turns down leaves the panel open.
  useEffect(() => {
    if (!open) return;
    const handleInput = ({ target }: Event) => {
      if (isTextBox(target as Element)) onOpenChange(false);
    };
    document.addEventListener('input', handleInput);
    return () => document.removeEventListener('input', handleInput);
  }, [open, onOpenChange]);

  // The keys must match `row.key`. A key that `settings.rows` lacks is simply not rendered, and
  // `task-mode` has null because its row works through `taskMode` and has no choices to open.
  const choices = {
    'task-mode': null,
    environment: (
      <EnvironmentChoices
        chosen={chosen}
        pick={pick}
        onRefused={showRefusal}
        onCreate={mayCreate ? onCreateEnvironment : undefined}
        blockedBy={blockedBy}
      />
    ),
    model: (
      <PickMenuChoices
        menu={menus.model}
        label={WORDS.model}
        testId="model-menu"
        onPick={(model) => {
          onChooseModel(model);
          backToText();
        }}
        blockedBy={blockedBy}
      />
    ),
    'thinking-level': (
      <PickMenuChoices
        menu={menus.thinking}
        label={WORDS.thinkingLevel}
        testId="thinking-menu"
        onPick={(level) => {
          onChooseThinkingLevel(level);
          backToText();
        }}
        blockedBy={blockedBy}
      />
    ),
  };

  // By default a Radix popover closes once the focus moves outside it. Preventing that is what
  // lets `backToText` move the focus and keep the panel open.
  return (
    <PopoverPanel
      open={open}
      onOpenChange={onOpenChange}
      onFocusOutside={(event) => event.preventDefault()}
      side="top"
      align="start"
      sideOffset={6}
      className="max-h-[min(24rem,var(--radix-popper-available-height))] w-72 p-1"
      trigger={<OutsideTrigger id={buttonId} control={button} />}
    >
      <div ref={rows}>
        {settings.rows.map((row) => (
          <SettingRow key={row.key} row={row} taskMode={taskMode} submenu={rowOf(row.key)}>
            {choices[row.key]}
          </SettingRow>
        ))}
      </div>
    </PopoverPanel>
  );
}
