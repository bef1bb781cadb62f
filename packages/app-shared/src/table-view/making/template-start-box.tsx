/*
 * Draws the dialog that creates a table and its view from a template. The draft, with its name,
 * place and template id, is in one store, and both the form fields and the cards alter it by
 * passing an update function to `change`. Submitting the form calls `create`, whose progress and
 * error come back through the same store to the footer. The cards are read separately, and
 * blocking an owner there can take the picked template out of the draft again.
 */
import { readOf } from '@velmora/core/async/read';
import { reportViewTemplate } from '@velmora/core/report/report-requests';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import { TEMPLATE_START_WORDS } from '@velmora/core/table-view/making/making-words';
import {
  mayStartFromTemplate,
  withNameTyped,
  withPlacePicked,
  withTemplatePicked,
  withTemplateUnpicked,
  type ViewTemplateStartDraft,
} from '@velmora/core/table-view/making/template-start';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { TEMPLATES_LOAD_FAILED } from '@velmora/core/template/template-words';
import { useLateRefusal } from '@velmora/hooks/form/use-late-refusal';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import {
  useTemplateStart,
  type TemplateStartCallbacks,
  type TemplateStartState,
} from '@velmora/hooks/table-view/making/template-start-store';
import { useViewTemplates } from '@velmora/hooks/table-view/making/use-view-templates';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useId, useState } from 'react';
import { useStore } from 'zustand';
import { useTemplateCardActions } from '../../template/use-template-card-actions';
import { useRefusalToast } from '../../toast/use-refusal-toast';
import { TablePlaceField } from './table-place-field';
import { TemplateStartCards } from './template-start-cards';

export interface TemplateStartBoxProps<Kind extends TableViewKind> extends TemplateStartCallbacks<Kind> {
  kind: Kind;
  projects: readonly PlaceProject[];
}

/**
 * Links the submit button in the footer to the form, which is not its ancestor. The id is fixed,
 * so only one such dialog can be on the page at a time.
 */
const FORM_ID = 'template-start';

/** The dialog 從範本建立. It creates a table and its view from a shared template. */
export function TemplateStartBox<Kind extends TableViewKind>(props: TemplateStartBoxProps<Kind>) {
  const { kind, projects } = props;
  const http = useHttpClient();
  const store = useTemplateStart(props);
  // The whole state is read, because the body, the footer and the closing rules all depend on it;
  // each typed letter therefore renders the dialog.
  const state = useStore(store);
  // These functions tell the hook how to read this store: whether a request is running, what was
  // refused, and the name to mention with it.
  useLateRefusal({
    form: store,
    isSending: ({ creating }) => creating,
    refusalOf: ({ error }) => error,
    nameOf: ({ draft: { name } }) => name,
    tell: useRefusalToast(),
  });
  const { draft, change, close } = state;
  const cards = useViewTemplates(kind);
  // This is stored here, because the picked card is no longer in `cards` once its owner is blocked.
  const [pickedOwnerId, setPickedOwnerId] = useState<string>();
  // The first function runs when an owner is blocked, and removes the pick only if the picked card
  // is theirs. With a card of owner A picked, blocking B changes nothing, while blocking A clears
  // the template. Before any pick the owner is undefined and matches no id.
  const actions = useTemplateCardActions(
    (blockedId) => blockedId === pickedOwnerId && change(withTemplateUnpicked),
    (id, body) => reportViewTemplate(http, kind, id, body),
  );

  // The cards are drawn beside the form, not in it, so their controls cannot submit it. The
  // dialogs of the card actions are siblings of the shell.
  return (
    <>
      <ModalShell
        title={TEMPLATE_START_WORDS.title}
        widthClass="max-w-4xl"
        bodyClass="p-4"
        onClose={close}
        saving={state.creating}
        staysOpen={state.creating}
        footer={<Foot {...state} />}
      >
        <div className="flex flex-col gap-4">
          <form
            id={FORM_ID}
            noValidate
            className="flex flex-col gap-4"
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and load the page anew.
              event.preventDefault();
              // The promise is not awaited, since the outcome is read from `creating` and `error`
              // in the store.
              void state.create();
            }}
          >
            <TemplateStartFields draft={draft} projects={projects} onChange={change} />
          </form>
          <TemplateStartCards
            kind={kind}
            cards={readOf(cards, () => TEMPLATES_LOAD_FAILED)}
            pickedId={draft.templateId}
            menuRowsOf={actions.rowsOf}
            onPick={(card) => {
              // The owner and the template must be set together, or a later block would be
              // compared with the owner of an earlier pick.
              setPickedOwnerId(card.owner_id);
              change((latest) => withTemplatePicked(latest, card));
            }}
          />
        </div>
      </ModalShell>
      {actions.dialogs}
    </>
  );
}

interface TemplateStartFieldsProps {
  draft: ViewTemplateStartDraft;
  projects: readonly PlaceProject[];
  onChange: TemplateStartState['change'];
}

/**
 * Each handler changes the latest draft, not the one of this render, so a change made in between
 * is not lost. `required` on the name brings up no browser message, because the form has
 * `noValidate`.
 */
function TemplateStartFields({ draft, projects, onChange }: TemplateStartFieldsProps) {
  const id = useId();
  return (
    <>
      <Label label={TEMPLATE_START_WORDS.name} htmlFor={id} required className="max-w-sm">
        <TextInput
          id={id}
          data-test="template-start-name"
          value={draft.name}
          required
          onChange={(name) => onChange((latest) => withNameTyped(latest, String(name)))}
        />
      </Label>
      <TablePlaceField
        label={TEMPLATE_START_WORDS.place}
        projects={projects}
        place={draft.place}
        test="template-start-place"
        onPick={(place) => onChange((latest) => withPlacePicked(latest, place))}
      />
    </>
  );
}

/**
 * Takes the whole store state by spread. The submit button is disabled until
 * `mayStartFromTemplate` accepts the draft, and by the HTML rules a disabled default button also
 * keeps Enter in the name field from submitting.
 */
const Foot = ({ draft, creating, error, close }: TemplateStartState) => (
  <>
    {/* At this position the error is always visible, however many cards there are. */}
    {error && (
      <StatusText tone="error" size="xs" role="alert" data-test="template-start-error" className="mr-auto">
        {error}
      </StatusText>
    )}
    <Button variant="quiet" disabled={creating} onClick={close}>
      取消
    </Button>
    <Button
      data-test="template-start-create"
      type="submit"
      form={FORM_ID}
      disabled={creating || !mayStartFromTemplate(draft)}
    >
      {creating ? TEMPLATE_START_WORDS.creating : TEMPLATE_START_WORDS.create}
    </Button>
  </>
);
