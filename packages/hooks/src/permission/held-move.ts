import {
  executorMoveQuestion,
  type MoveQuestion,
  type MovingDraft,
} from '@velmora/core/permission/move-question';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface HeldMoveState<Payload> {
  held: { payload: Payload; question: MoveQuestion } | null;
}

export interface HeldMove<Payload> {
  store: StoreApi<HeldMoveState<Payload>>;
  /**
   * Returns whether the save would move the item. If so, the payload is kept and a question is shown, and the form must
   * not send it yet.
   */
  asks(payload: Payload, draft: MovingDraft): boolean;
  /** Returns the payload when the person has agreed, so that the form can send it. */
  confirm(): Payload | null;
  cancel(): void;
}

/** Keeps the payload of a save while the person is asked whether to move the item. It sends nothing itself. */
export function createHeldMove<Payload extends object>(): HeldMove<Payload> {
  const store = createStore<HeldMoveState<Payload>>(() => ({ held: null }));
  const cancel = () => store.setState({ held: null });
  return {
    store,
    asks(payload, draft) {
      const question = executorMoveQuestion(payload, draft);
      if (question) store.setState({ held: { payload, question } });
      return question !== null;
    },
    confirm() {
      const { held } = store.getState();
      cancel();
      return held?.payload ?? null;
    },
    cancel,
  };
}

/** Selects the question from the store. */
export const heldQuestion = ({ held }: HeldMoveState<unknown>): MoveQuestion | null => held?.question ?? null;
