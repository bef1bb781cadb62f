/*
 * The dialog lets a person create a project or search for one and join it, on two tabs that share
 * the state of one hook. Both actions end in the same function, which waits for the outcome,
 * closes the dialog if it is still there and then reports the outcome to the caller. A result
 * without an outcome leaves the dialog open, with room for an error line above both forms.
 */
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { cn } from '@velmora/core/look/cn';
import { NEW_PROJECT_TABS } from '@velmora/core/settings/new-project-dialog';
import type { NewProjectOutcome } from '@velmora/core/settings/new-project-requests';
import {
  BUILD_PROJECT_LABEL,
  NEW_PROJECT_NAME_LABEL,
  NEW_PROJECT_NAME_PLACEHOLDER,
  NEW_PROJECT_TITLE,
  PROJECT_SEARCH_PLACEHOLDER,
  PROJECT_SEARCHING,
  projectHitNote,
} from '@velmora/core/settings/new-project-words';
import { atPress, type Press } from '@velmora/core/web/press/at-press';
import { useNewProjectDialog } from '@velmora/hooks/settings/use-new-project-dialog';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { ProjectHits } from '@velmora/shell/screens/project-hits';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import { useId } from 'react';
import { FailureLine } from '../../failure-line';

export interface NewProjectDialogProps {
  /** Called once the person is in a project or has asked to join one, even if the dialog was closed meanwhile. */
  onSettled(outcome: NewProjectOutcome, press: Press): void;
  onClose(): void;
}

export function NewProjectDialog({ onSettled, onClose }: NewProjectDialogProps) {
  // The state lives here and not in the tabs, so what was typed on one tab does not depend on that
  // tab being shown.
  const dialog = useNewProjectDialog(useRefusalToast());
  const isMounted = useIsMounted();

  // The action has already started when it gets here, since the caller passes its promise.
  // Everything up to the await still runs within the same click or submit.
  async function settle(act: Promise<NewProjectOutcome | null>) {
    // The press must be read before the await. Afterwards the event that started the action is
    // over, and the person may have pressed something else.
    const press = atPress();
    const outcome = await act;
    // Null means that there is nothing to report, so the dialog is neither closed nor settled and
    // the person can try again.
    if (!outcome) return;
    // If this dialog is already closed, this would close a newer one.
    if (isMounted()) onClose();
    // This runs after closing and also when the dialog is already gone, because the project has
    // been joined or asked for either way.
    onSettled(outcome, press);
  }

  return (
    <ModalShell
      title={NEW_PROJECT_TITLE}
      widthClass="max-w-md"
      onClose={onClose}
      saving={dialog.busy}
      opensPlace
    >
      <TabRail
        value={dialog.tab}
        onValueChange={dialog.pickTab}
        tabs={NEW_PROJECT_TABS}
        label={NEW_PROJECT_TITLE}
        testPrefix="new-project"
      >
        <div className="space-y-4 pt-4">
          <FailureLine words={dialog.errorLine} />
          <TabRailPanel value="build">
            <BuildTab dialog={dialog} onBuild={() => void settle(dialog.buildProject())} />
          </TabRailPanel>
          <TabRailPanel value="join">
            <JoinTab dialog={dialog} onJoin={(hit) => void settle(dialog.joinProject(hit))} />
          </TabRailPanel>
        </div>
      </TabRail>
    </ModalShell>
  );
}

/**
 * Both forms, for creating a project and for joining one, have the same height, so that the dialog does not move under
 * the pointer.
 */
const TAB_CLASS = 'flex h-64 flex-col gap-4';

/**
 * The type is taken from the hook, so the two tabs follow any change in what it returns.
 */
type Dialog = ReturnType<typeof useNewProjectDialog>;

/**
 * A name of spaces only counts as empty: "   " is trimmed to "" and the button stays disabled.
 * Since it is the form's submit button, Enter does not submit then either.
 */
function BuildTab({ dialog, onBuild }: { dialog: Dialog; onBuild(): void }) {
  const id = useId();
  return (
    <form
      className={cn(TAB_CLASS, 'justify-between')}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page again.
        event.preventDefault();
        onBuild();
      }}
    >
      <Label label={NEW_PROJECT_NAME_LABEL} htmlFor={id}>
        <TextInput
          id={id}
          maxLength={255}
          autoComplete="off"
          placeholder={NEW_PROJECT_NAME_PLACEHOLDER}
          value={dialog.name}
          onChange={(name) => dialog.typeName(String(name))}
        />
      </Label>
      <div className="flex justify-end">
        <Button type="submit" disabled={dialog.busy || dialog.name.trim() === ''}>
          {BUILD_PROJECT_LABEL}
        </Button>
      </div>
    </form>
  );
}

/**
 * The hits are shown only after a search has ended, so those of an earlier query are not offered
 * while a new one runs. The tab has a fixed height; the list may shrink within it and scrolls by
 * itself.
 */
function JoinTab({ dialog, onJoin }: { dialog: Dialog; onJoin(hit: Dialog['hits'][number]): void }) {
  return (
    <div className={TAB_CLASS}>
      <TextInput
        type="search"
        aria-label={PROJECT_SEARCH_PLACEHOLDER}
        placeholder={PROJECT_SEARCH_PLACEHOLDER}
        autoComplete="off"
        value={dialog.typedQuery}
        onChange={(words) => dialog.typeQuery(String(words))}
      />
      {dialog.searching && <StatusText role="status">{PROJECT_SEARCHING}</StatusText>}
      {dialog.searched && !dialog.searching && (
        <ProjectHits
          hits={dialog.hits}
          noteOf={projectHitNote}
          isBusy={dialog.busy}
          onJoin={onJoin}
          className="min-h-0 overflow-y-auto"
        />
      )}
    </div>
  );
}
