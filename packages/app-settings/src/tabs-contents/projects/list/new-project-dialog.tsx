import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { cn } from '@velmora/core/look/cn';
import { NEW_PROJECT_DOORS } from '@velmora/core/settings/new-project-doors';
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
import { atPress } from '@velmora/core/web/press/at-press';
import type { Press } from '@velmora/core/web/press/presses';
import { useNewProjectDoors } from '@velmora/hooks/settings/use-new-project-doors';
import { useOnPage } from '@velmora/hooks/shared/use-on-page';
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
  /** Runs once the person is in a project or has asked to join one, also when the dialog was closed meanwhile. */
  onSettled(outcome: NewProjectOutcome, press: Press): void;
  onClose(): void;
}

export function NewProjectDialog({ onSettled, onClose }: NewProjectDialogProps) {
  const doors = useNewProjectDoors(useRefusalToast());
  const isOnPage = useOnPage();

  async function settle(act: Promise<NewProjectOutcome | null>) {
    const press = atPress();
    const outcome = await act;
    if (!outcome) return;
    // It would close a new dialog.
    if (isOnPage()) onClose();
    onSettled(outcome, press);
  }

  return (
    <ModalShell title={NEW_PROJECT_TITLE} widthClass="max-w-md" onClose={onClose}>
      <TabRail
        value={doors.door}
        onValueChange={doors.pickDoor}
        tabs={NEW_PROJECT_DOORS}
        label={NEW_PROJECT_TITLE}
        testPrefix="new-project"
      >
        <div className="space-y-4 pt-4">
          <FailureLine words={doors.errorLine} />
          <TabRailPanel value="build">
            <BuildDoor doors={doors} onBuild={() => void settle(doors.buildProject())} />
          </TabRailPanel>
          <TabRailPanel value="join">
            <JoinDoor doors={doors} onJoin={(hit) => void settle(doors.joinProject(hit))} />
          </TabRailPanel>
        </div>
      </TabRail>
    </ModalShell>
  );
}

/**
 * The forms to make a project and to join one are equally tall, so that the dialog does not jump from under the
 * pointer.
 */
const DOOR_CLASS = 'flex h-64 flex-col gap-4';

type Doors = ReturnType<typeof useNewProjectDoors>;

function BuildDoor({ doors, onBuild }: { doors: Doors; onBuild(): void }) {
  const id = useId();
  return (
    <form
      className={cn(DOOR_CLASS, 'justify-between')}
      onSubmit={(event) => {
        event.preventDefault();
        onBuild();
      }}
    >
      <Label label={NEW_PROJECT_NAME_LABEL} htmlFor={id}>
        <TextInput
          id={id}
          autoFocus
          maxLength={255}
          autoComplete="off"
          placeholder={NEW_PROJECT_NAME_PLACEHOLDER}
          value={doors.name}
          onChange={(name) => doors.typeName(String(name))}
        />
      </Label>
      <div className="flex justify-end">
        <Button type="submit" disabled={doors.busy || doors.name.trim() === ''}>
          {BUILD_PROJECT_LABEL}
        </Button>
      </div>
    </form>
  );
}

function JoinDoor({ doors, onJoin }: { doors: Doors; onJoin(hit: Doors['hits'][number]): void }) {
  return (
    <div className={DOOR_CLASS}>
      <TextInput
        type="search"
        aria-label={PROJECT_SEARCH_PLACEHOLDER}
        placeholder={PROJECT_SEARCH_PLACEHOLDER}
        autoComplete="off"
        value={doors.typedQuery}
        onChange={(words) => doors.typeQuery(String(words))}
      />
      {doors.searching && <StatusText role="status">{PROJECT_SEARCHING}</StatusText>}
      {doors.searched && !doors.searching && (
        <ProjectHits
          hits={doors.hits}
          noteOf={projectHitNote}
          isBusy={doors.busy}
          onJoin={onJoin}
          className="min-h-0 overflow-y-auto"
        />
      )}
    </div>
  );
}
