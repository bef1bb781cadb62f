import { useState } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { useStoresAnswer, type Observable } from '../../shared/use-stores-answer';
import { boxCanSave, boxDirty, boxDrawn, boxShownError, type BoxPart } from './box-part';

/** A question that may hold the body before it is sent. */
export interface BoxSaveStep<Body> {
  /** Opens the question if this body needs it, and returns whether it does. */
  asks(body: Body): boolean;
  /** The answer is yes: returns the body to go on with, or null to stop. */
  confirm(): Body | null;
  /** Closes the question unanswered. */
  cancel(): void;
}

/** A question that a refusal of the site asks. After a yes the body is sent again, as `confirm` returns it. */
export interface BoxRefusalStep<Body> extends Omit<BoxSaveStep<Body>, 'asks'> {
  asks(error: unknown, body: Body): boolean;
}

export interface BoxSaveState {
  saving: boolean;
  /** Why the last save failed, or the empty text. */
  sendError: string;
  /** 儲存 was pressed. */
  request(): void;
  /** The open question is answered yes. */
  confirm(): void;
  cancel(): void;
}

export type BoxSave = StoreApi<BoxSaveState>;

export interface BoxSaveParts<Body, Answer> {
  parts: readonly BoxPart[];
  steps: readonly BoxSaveStep<Body>[];
  refusal?: BoxRefusalStep<Body>;
  /** Gathers what the parts changed. */
  assemble(): Body;
  send(body: Body): Promise<Answer>;
  errorLine(error: unknown): string;
  onSaved(answer: Answer): void;
}

/** The one save of a settings box: a single request takes what every part changed. */
export function createBoxSave<Body, Answer>({
  parts,
  steps,
  refusal,
  assemble,
  send,
  errorLine,
  onSaved,
}: BoxSaveParts<Body, Answer>): BoxSave {
  /** The question that waits for its answer, and the first step after it. */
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
      // Outside of the `try`: a fault of the page must not say that a saved change was not saved.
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

/** All stores over which a box answers. */
export const boxStores = (save: BoxSave, parts: readonly BoxPart[]): Observable[] => [
  save,
  ...parts.flatMap((part) => part.stores),
];

/** What the frame of a box draws of its save. Both arguments are those of the first draw. */
export function useBoxSave(save: BoxSave, parts: readonly BoxPart[]) {
  const [stores] = useState(() => boxStores(save, parts));
  return {
    dirty: useStoresAnswer(stores, () => boxDirty(parts)),
    canSave: useStoresAnswer(stores, () => boxCanSave(parts)),
    drawn: useStoresAnswer(stores, () => boxDrawn(parts)),
    saving: useStoresAnswer(stores, () => save.getState().saving),
    shownError: useStoresAnswer(stores, () => boxShownError(save.getState(), parts)),
  };
}
