/*
 * Renders the modal form in which a person names a new agent, picks the place it belongs to and
 * starts from a template or a blank card. All values and actions come from one hook,
 * useAgentCreateDraft, and the component only connects them to the inputs, so it has no state of
 * its own. The form element holds just the name; the place and the cards write to the same draft
 * from outside it. A submit goes through the hook, and its progress and error come back as fields
 * that the footer draws.
 */
import { ProjectBelongsField } from '@velmora/app-shared/permission/project-belongs-field';
import {
  AGENT_NAME_LABEL,
  AGENT_PLACE_LABEL,
  BLANK_CARD_NOTE,
  CREATE_AGENT_LABEL,
  CREATE_AGENT_TITLE,
  CREATING_AGENT_LABEL,
  TEMPLATE_QUESTION,
} from '@velmora/core/ai-agent/settings/agents/agent-words';
import { CANCEL_LABEL } from '@velmora/core/ai-agent/settings/lists/list-words';
import { mapRead, readOf } from '@velmora/core/async/read';
import { reportSharedTemplate } from '@velmora/core/report/report-requests';
import { TEMPLATES_LOAD_FAILED } from '@velmora/core/template/template-words';
import {
  useAgentCreateDraft,
  type AgentCreateReports,
} from '@velmora/hooks/ai-agent/settings/agents/use-agent-create-draft';
import { sharedTemplatesKey } from '@velmora/hooks/ai-agent/settings/agents/use-shared-templates';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useId } from 'react';
import { StartCardPicker } from '../start-card-picker';

/**
 * onCreated has the type that the hook declares, so the two signatures stay the same. The dialog
 * never calls onClose itself after a creation, so closing on success is left to the parent.
 */
export interface CreateAgentDialogProps extends Pick<AgentCreateReports, 'onCreated'> {
  onClose(): void;
}

/** The dialog 建立 AI Agent. The site creates the agent at once, so that a form never contains an unsaved one. */
export function CreateAgentDialog({ onClose, onCreated }: CreateAgentDialogProps) {
  // The services can be absent here. The optional calls then skip the message instead of throwing.
  const toast = useWorkspaceServices()?.toast;
  const create = useAgentCreateDraft({
    onCreated,
    // Once the dialog is closed its footer can no longer show an error, so a late failure is shown
    // as a toast.
    onFailedAfterClose: (line) => toast?.show({ title: line, tone: 'warning' }),
  });
  const { draft, templates } = create;
  // The submit button is in the footer, outside the form element, and finds its form only through
  // this id.
  const id = useId();

  return (
    <ModalShell
      title={CREATE_AGENT_TITLE}
      onClose={onClose}
      saving={create.creating}
      opensPlace
      widthClass="max-w-4xl"
      bodyClass="flex flex-col gap-4 p-4"
      footer={
        <>
          {/* At this position the error is always visible, however far the cards are scrolled. */}
          {create.createError && (
            <StatusText
              tone="error"
              size="xs"
              role="alert"
              data-test="new-agent-error"
              className="mr-auto self-center"
            >
              {create.createError}
            </StatusText>
          )}
          <Button variant="quiet" onClick={() => onClose()}>
            {CANCEL_LABEL}
          </Button>
          <Button type="submit" form={id} disabled={!create.mayCreate} data-test="new-agent-create">
            {create.creating ? CREATING_AGENT_LABEL : CREATE_AGENT_LABEL}
          </Button>
        </>
      }
    >
      <form
        id={id}
        noValidate
        className="max-w-sm"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load a new page, which loses
          // the draft.
          event.preventDefault();
          // The promise is not awaited, because the outcome is read from create.creating and
          // create.createError. The form has noValidate, so mayCreate decides whether the button
          // is enabled, not the browser's own check of the required name.
          void create.submit();
        }}
      >
        <Label label={AGENT_NAME_LABEL} htmlFor="new-agent-name">
          <TextInput
            id="new-agent-name"
            value={draft.name}
            onChange={(name) => create.typeName(String(name))}
            maxLength={50}
            required
            data-test="new-agent-name"
          />
        </Label>
      </form>
      <div data-test="new-agent-place" className="max-w-sm">
        <ProjectBelongsField
          label={AGENT_PLACE_LABEL}
          place={create.place}
          places={create.places}
          mayChange
          onPick={create.pickPlace}
        />
      </div>
      <StartCardPicker
        question={TEMPLATE_QUESTION}
        blankNote={BLANK_CARD_NOTE}
        testPrefix="new-agent"
        templates={mapRead(
          readOf(templates, () => TEMPLATES_LOAD_FAILED),
          ({ data }) => data,
        )}
        cardsKey={sharedTemplatesKey}
        pickedId={draft.templateId}
        report={reportSharedTemplate}
        onPick={create.pickTemplate}
        onPickBlank={create.pickBlank}
      />
    </ModalShell>
  );
}
