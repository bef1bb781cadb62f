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
  /** True when the save moves the thing: it is then held, and the form sends nothing yet. */
  asks(payload: Payload, draft: MovingDraft): boolean;
  /** Takes the held payload out, for the form to send. */
  confirm(): Payload | null;
  cancel(): void;
}

/** Keeps a settings form's save while the move question is asked. It sends nothing itself. */
export function createHeldMove<Payload extends object>(
  questionOf: (payload: Payload, draft: MovingDraft) => MoveQuestion | null = executorMoveQuestion,
): HeldMove<Payload> {
  const store = createStore<HeldMoveState<Payload>>(() => ({ held: null }));
  const cancel = () => store.setState({ held: null });
  return {
    store,
    asks(payload, draft) {
      const question = questionOf(payload, draft);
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

/** A selector of the held move's store. */
export const heldQuestion = ({ held }: HeldMoveState<unknown>): MoveQuestion | null => held?.question ?? null;

export interface HeldMoveStep<Payload> {
  /** Resolves with whether the save may go on. */
  step(payload: Payload): Promise<boolean>;
  confirm(): void;
  cancel(): void;
}

/** The move question as one step of a save that asks several questions before it sends. */
export function heldMoveStep<Payload>(
  move: HeldMove<Payload>,
  readDraft: () => MovingDraft,
): HeldMoveStep<Payload> {
  const answer = createAnswerWait();
  const cancel = () => {
    move.cancel();
    answer.settle(false);
  };
  return {
    async step(payload) {
      cancel();
      return move.asks(payload, readDraft()) ? answer.wait() : true;
    },
    confirm: () => answer.settle(move.confirm() !== null),
    cancel,
  };
}

/** One yes or no that is waited for at a time. */
export function createAnswerWait() {
  let waiting: ((yes: boolean) => void) | null = null;
  return {
    wait: () => new Promise<boolean>((resolve) => (waiting = resolve)),
    settle(yes: boolean) {
      waiting?.(yes);
      waiting = null;
    },
  };
}
