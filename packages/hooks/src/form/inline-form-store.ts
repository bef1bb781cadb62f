import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { SAVE_FAILED } from '@velmora/core/settings/settings-words';
import { createStore } from 'zustand/vanilla';

/** A form with a save button of its own, kept apart from the read that fills it. */
export interface InlineForm<Answer, Form> {
  /** Null until the first answer. */
  form: Form | null;
  /** Whether the form holds anything that was typed since it was filled or saved. */
  unsaved: boolean;
  saving: boolean;
  saved: boolean;
  error: string;
  /** Only the first answer fills the form: a later read must not write over what is being typed. */
  fill(answer: Answer | undefined): void;
  edit(form: Form): void;
  /** Returns whether the save went through. */
  save(send: (form: Form) => Promise<Answer>): Promise<boolean>;
}

export interface InlineFormParts<Answer, Form> {
  formOf(answer: Answer): Form;
  first?: Answer;
}

export function createInlineFormStore<Answer, Form>({ formOf, first }: InlineFormParts<Answer, Form>) {
  /** As the site holds it, as far as is known. */
  let clean = first == null ? null : formOf(first);
  const fillWith = (answer: Answer) => ({ form: (clean = formOf(answer)), unsaved: false });

  return createStore<InlineForm<Answer, Form>>((set, get) => ({
    form: clean,
    unsaved: false,
    saving: false,
    saved: false,
    error: '',
    fill(answer) {
      if (answer != null && get().form === null) set(fillWith(answer));
    },
    edit: (form) => set({ form, unsaved: !holdsSameData(form, clean) }),
    async save(send) {
      const { form: sent, saving } = get();
      if (sent === null || saving) return false;

      set({ saving: true, saved: false, error: '' });
      try {
        const answer = await send(sent);
        if (get().form === sent) {
          set({ saving: false, saved: true, ...fillWith(answer) });
        } else {
          // Words typed while the save was out stay, and are not called saved.
          clean = formOf(answer);
          set({ saving: false, unsaved: !holdsSameData(get().form, clean) });
        }
        return true;
      } catch (error) {
        set({ saving: false, error: errorMessage(error, SAVE_FAILED) });
        return false;
      }
    },
  }));
}
