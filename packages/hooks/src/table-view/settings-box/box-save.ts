import { useState } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { useValueFromStores, type Observable } from '../../shared/use-value-from-stores';
import { boxCanSave, boxDirty, isBoxEditable, boxShownError, type BoxPart } from './box-part';

/** A question that may be asked before saving. */
export interface BoxSaveStep<Body> {
  /** Opens the question if it is needed for this body. Returns whether it is. */
  asks(body: Body): boolean;
  /** Called when the person agrees. Returns the body to save, or null to cancel. */
  confirm(): Body | null;
  /** Closes the question without an answer. */
  cancel(): void;
}

/**
 * A question that is asked after the site has refused the save. If the person agrees, the result of `confirm` is sent.
 */
export interface BoxRefusalStep<Body> extends Omit<BoxSaveStep<Body>, 'asks'> {
  asks(error: unknown, body: Body): boolean;
}

export interface BoxSaveState {
  saving: boolean;
  /** Why the last save failed, or an empty text. */
  sendError: string;
  /** Handles the button 儲存. */
  request(): void;
  /** Called when the person agrees to the open question. */
  confirm(): void;
  cancel(): void;
}

export type BoxSave = StoreApi<BoxSaveState>;

export interface BoxSaveParts<Body, Answer> {
  parts: readonly BoxPart[];
  steps: readonly BoxSaveStep<Body>[];
  refusal?: BoxRefusalStep<Body>;
  /** Collects the changes of all parts. */
  assemble(): Body;
  send(body: Body): Promise<Answer>;
  errorLine(error: unknown): string;
  onSaved(answer: Answer): void;
}

/** Saves a settings dialog with a single request that contains the changes of all parts. */
export function createBoxSave<Body, Answer>({
  parts,
  steps,
  refusal,
  assemble,
  send,
  errorLine,
  onSaved,
}: BoxSaveParts<Body, Answer>): BoxSave {
  /** The open question, and the index of the step after it. */
  let open: { step: Pick<BoxSaveStep<Body>, 'confirm' | 'cancel'>; next: number } | null = null;

  return createStore<BoxSaveState>((set, get) => {
    const maySend = () => boxCanSave(parts) && !get().saving;

    function askFrom(first: number, body: Body): void {
      const asking = steps.findIndex((step, place) => place >= first && step.asks(body));
      if (asking >= 0) open = { step: steps[asking]!, next: asking + 1 };
      else void sendNow(body);
    }

    async function sendNow(body: Body): Promise<void> {
      set({ saving: true, sendError: '' });
      let answer: Answer;
      try {
        answer = await send(body);
      } catch (error) {
        if (!refusal?.asks(error, body)) {
          return set({ saving: false, sendError: errorLine(error) });
        }
        open = { step: refusal, next: steps.length };
        return set({ saving: false });
      }
      set({ saving: false });
      // Outside of the `try`, because an error in the page must not be reported as a failed save.
      onSaved(answer);
    }

    return {
      saving: false,
      sendError: '',

      request() {
        if (!maySend()) return;
        get().cancel();
        askFrom(0, assemble());
      },

      confirm() {
        if (!open) return;
        const { step, next } = open;
        open = null;
        const body = step.confirm();
        if (body !== null && maySend()) askFrom(next, body);
      },

      cancel() {
        const step = open?.step;
        open = null;
        step?.cancel();
      },
    };
  });
}

/** All stores on which the dialog depends. */
export const boxStores = (save: BoxSave, parts: readonly BoxPart[]): Observable[] => [
  save,
  ...parts.flatMap((part) => part.stores),
];

/** The state of the save, for the frame of the dialog. Later changes of the arguments are ignored. */
export function useBoxSave(save: BoxSave, parts: readonly BoxPart[]) {
  const [stores] = useState(() => boxStores(save, parts));
  return {
    dirty: useValueFromStores(stores, () => boxDirty(parts)),
    canSave: useValueFromStores(stores, () => boxCanSave(parts)),
    isEditable: useValueFromStores(stores, () => isBoxEditable(parts)),
    saving: useValueFromStores(stores, () => save.getState().saving),
    shownError: useValueFromStores(stores, () => boxShownError(save.getState(), parts)),
  };
}
