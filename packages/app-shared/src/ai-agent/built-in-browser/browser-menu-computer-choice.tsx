/*
 * Tells where the conversation's browser runs, or that no computer is set, and offers to use this
 * computer instead. The state and the action both come from `computer`; nothing is kept here.
 */
import {
  BROWSER_MENU_WORDS,
  browserMenuElsewhereWords,
} from '@velmora/core/ai-agent/built-in-browser/browser-words';
import type { BrowserComputerChoice } from '@velmora/hooks/ai-agent/built-in-browser/use-browser-computer-choice';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

/** The menu items while the conversation's browser does not run on this computer. */
export function BrowserMenuComputerChoice({ computer }: { computer: BrowserComputerChoice }) {
  // This one check picks both the message and the button label, so the two always match.
  const isUnnamed = computer.place === 'none';

  // The button is disabled while a choice is being saved or when `blockedBy` gives a reason, which
  // is also the tooltip's content. A refusal appears below it as an alert, so that screen readers
  // announce it.
  return (
    <div className="flex flex-col gap-3 p-3">
      <p data-test="browser-menu-message" className="wrap-anywhere">
        {isUnnamed ? BROWSER_MENU_WORDS.none : browserMenuElsewhereWords(computer.name ?? '')}
      </p>
      <DisabledTooltip content={computer.blockedBy} className="grid">
        <Button
          data-test="browser-menu-use-this-computer"
          disabled={computer.saving || computer.blockedBy !== null}
          onClick={() => void computer.chooseThisComputer()}
        >
          {isUnnamed ? BROWSER_MENU_WORDS.useThisComputer : BROWSER_MENU_WORDS.moveHere}
        </Button>
      </DisabledTooltip>
      {computer.refusal && (
        <StatusText tone="error" size="xs" role="alert" data-test="browser-menu-refusal">
          {computer.refusal}
        </StatusText>
      )}
    </div>
  );
}
