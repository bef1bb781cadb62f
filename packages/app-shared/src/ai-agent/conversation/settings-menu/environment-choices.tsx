/*
 * Fills the submenu in which an Environment is chosen: the list or a note in its place, then the
 * actions to clear the choice, use the default or create a new one. Choosing, clearing and using
 * the default go through `pick`, and the result goes to `onRefused`. Clearing and using the
 * default are never offered together, since they need opposite values of `mayUseTheDefault`.
 */
import { ENVIRONMENT_CREATE_WORDS } from '@velmora/core/ai-agent/environments/create/environment-create-words';
import {
  MAKE_ON_THE_DESKTOP_WORDS,
  noEnvironmentWords,
} from '@velmora/core/ai-agent/environments/environment-choices';
import { rowsOf, wordsForNoRows } from '@velmora/core/async/read';
import { SEND_BOX_SETTINGS_WORDS as WORDS } from '@velmora/core/ai-agent/send-box/send-box-settings';
import type { EnvironmentChooser } from '@velmora/hooks/ai-agent/chat/send-box/environment-pick';
import type { ChosenEnvironment } from '@velmora/hooks/ai-agent/chat/send-box/use-chosen-environment';
import { useEnvironmentChoices } from '@velmora/hooks/ai-agent/chat/send-box/use-environment-choices';
import { SubmenuAct, SubmenuChoices, SubmenuNote, SubmenuSeparator } from './submenu-items';

export interface EnvironmentChoicesProps {
  chosen: ChosenEnvironment;
  pick: EnvironmentChooser;
  /** Called with the result of each choice: the error message, or null. */
  onRefused(words: string | null): void;
  /** Not given if an Environment cannot be created on this client. */
  onCreate?: () => void;
  /**
   * Passed to the list and to each action, so that all of them are blocked for the same reason.
   */
  blockedBy: string | null;
}

export function EnvironmentChoices({
  chosen,
  pick,
  onRefused,
  onCreate,
  blockedBy,
}: EnvironmentChoicesProps) {
  const read = useEnvironmentChoices();
  const choices = rowsOf(read);
  // Null if the list can be drawn. The hint to create an Environment on the desktop is added only
  // if this client cannot create one, as the create action is offered otherwise.
  const noRows = wordsForNoRows(read, noEnvironmentWords(onCreate ? '' : MAKE_ON_THE_DESKTOP_WORDS));
  // Where a task without a choice uses the Default Environment, the choice cannot be cleared, only set to the default.
  const offersClear = chosen.environment !== null && !chosen.mayUseTheDefault;
  // With an Environment chosen that is not the default, and `mayUseTheDefault` true, this is true
  // and `offersClear` is false. If the default itself is chosen, both are false.
  const offersTheDefault = chosen.environment !== null && chosen.mayUseTheDefault && !chosen.isTheDefault;

  // The list reports only an id, while `pick.choose` needs the name too, so it is looked up in the
  // current rows. An id that is not among them is ignored, and `onRefused` is not called.
  function choose(id: string): void {
    const choice = choices.find(({ value }) => value === id);
    if (choice) void pick.choose({ id, name: choice.label }).then(onRefused);
  }

  // The separator has the same condition as the three actions together, so it does not stand at
  // the end with nothing below it. A further action has to be added to that condition too.
  return (
    <>
      {noRows !== null ? (
        <SubmenuNote>{noRows}</SubmenuNote>
      ) : (
        <SubmenuChoices
          label={WORDS.environment}
          value={chosen.environment?.id ?? null}
          choices={choices.map((choice) => ({ ...choice, testId: 'work-folder-choice' }))}
          onPick={choose}
          blockedBy={blockedBy}
        />
      )}
      {(offersClear || offersTheDefault || onCreate) && <SubmenuSeparator />}
      {offersClear && (
        <SubmenuAct
          testId="work-folder-clear"
          blockedBy={blockedBy}
          onSelect={() => void pick.clear().then(onRefused)}
        >
          {WORDS.clearEnvironment}
        </SubmenuAct>
      )}
      {offersTheDefault && (
        <SubmenuAct
          testId="work-folder-use-default"
          blockedBy={blockedBy}
          onSelect={() => void pick.chooseTheDefault().then(onRefused)}
        >
          {WORDS.useDefaultEnvironment}
        </SubmenuAct>
      )}
      {onCreate && (
        <SubmenuAct testId="environment-create-open" blockedBy={blockedBy} onSelect={onCreate}>
          {ENVIRONMENT_CREATE_WORDS.open}
        </SubmenuAct>
      )}
    </>
  );
}
