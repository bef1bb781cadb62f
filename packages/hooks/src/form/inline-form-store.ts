import { changedFields } from '@velmora/core/form/changed-fields';
import { changedTexts } from '@velmora/core/form/changed-texts';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { isRecord } from '@velmora/core/value/is-record';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { SAVE_FAILED } from '@velmora/core/settings/settings-words';
import { createStore } from 'zustand/vanilla';

/** A form with its own save button. Its data is read by the caller. */
export interface InlineForm<Answer, Form> {
  /** Null until the data was read. */
  form: Form | null;
  /** Whether the form contains text that is neither saved nor being saved. */
  unsaved: boolean;
  saving: boolean;
  saved: boolean;
  error: string;
  /** Shows what the site has. Text that was typed or is being saved stays. */
  fill(answer: Answer | undefined): void;
  edit(form: Form): void;
  /** The unsaved text, for copying it elsewhere. */
  typedText(): string;
  /** Returns whether the form was saved. */
  save(send: (form: Form) => Promise<Answer>): Promise<boolean>;
}

export interface InlineFormParts<Answer, Form> {
  formOf(answer: Answer): Form;
  first?: Answer;
}

export function createInlineFormStore<Answer, Form>({ formOf, first }: InlineFormParts<Answer, Form>) {
  /** The last known values of the site. During a save, those that were sent. */
  let clean = first == null ? null : formOf(first);
  const fillWith = (answer: Answer) => ({ form: (clean = formOf(answer)), unsaved: false });

  return createStore<InlineForm<Answer, Form>>((set, get) => ({
    form: clean,
    unsaved: false,
    saving: false,
    saved: false,
    error: '',
    fill(answer) {
      const { form, saving } = get();
      if (answer != null && !saving && holdsSameData(form, clean)) set(fillWith(answer));
    },
    edit: (form) => set({ form, unsaved: !holdsSameData(form, clean) }),
    typedText: () => changedTexts(get().form, clean),
    async save(send) {
      const { form: sent, saving } = get();
      if (sent === null || saving) return false;

      const before = clean;
      clean = sent;
      set({ saving: true, saved: false, error: '', unsaved: false });
      try {
        const answer = await send(sent);
        if (get().form === sent) {
          set({ saving: false, saved: true, ...fillWith(answer) });
        } else {
          // What was typed during the save is kept and counts as unsaved.
          const saved = (clean = formOf(answer));
          const form = keepTyped(saved, get().form ?? sent, sent);
          set({ saving: false, form, unsaved: !holdsSameData(form, saved) });
        }
        return true;
      } catch (error) {
        clean = before;
        const unsaved = !holdsSameData(get().form, clean);
        set({ saving: false, error: errorMessage(error, SAVE_FAILED), unsaved });
        return false;
      }
    },
  }));
}

/**
 * Returns the form after a save during which the person went on typing. The other fields follow the site. Otherwise the
 * next save would undo what another window has changed in them.
 */
const keepTyped = <Form>(saved: Form, typed: Form, sent: Form): Form =>
  isRecord(typed) && isRecord(sent) ? { ...saved, ...changedFields(typed, sent) } : typed;
