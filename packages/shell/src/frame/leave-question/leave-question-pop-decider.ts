import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import type { UnsavedWorkList } from '@velmora/core/workspace/unsaved-work';

/** Decides whether the browser's Back or Forward may leave the current address. */
export interface PopDecider {
  /** Whether leaving for this address would lose unsaved work, so that the person must be asked. */
  mustAsk(to: string): boolean;
  decide(to: string): Promise<boolean>;
}

/**
 * Shows one question at a time. Another navigation to the same address gets the same answer, and one to a different
 * address waits.
 */
export function leaveQuestionPopDecider(
  unsavedWork: Pick<UnsavedWorkList, 'isLostBy' | 'mayLeave'>,
  askToConfirm: AskToConfirm,
): PopDecider {
  let underWay: { to: string; answer: Promise<boolean> } | null = null;

  const decide = async (to: string): Promise<boolean> => {
    while (underWay && underWay.to !== to) await underWay.answer.catch(() => {});
    if (underWay) return underWay.answer;

    const decision = { to, answer: Promise.resolve(unsavedWork.mayLeave({ to }, askToConfirm)) };
    underWay = decision;
    try {
      return await decision.answer;
    } finally {
      underWay = null;
    }
  };

  return { mustAsk: (to) => unsavedWork.isLostBy({ to }), decide };
}
