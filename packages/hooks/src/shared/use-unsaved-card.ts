import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { endTyping } from '@velmora/core/web/keyboard/end-typing';
import { watchTypedWords, type TypedWords } from '@velmora/core/web/keyboard/typed-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { Leave } from '@velmora/core/workspace/unsaved-work';
import { useContext, useLayoutEffect, useRef, type RefObject } from 'react';
import { PlatformContext } from '../platform/platform-context';
import { useAppLeaving } from './app-leaving-context';
import { useLatest } from './use-latest';
import { useUnsavedWork } from './use-unsaved-work';

export interface UnsavedCard {
  /** Whether the card holds changes that are not saved. Words that were typed into it count also without this. */
  unsaved?: boolean | (() => boolean);
  /** The address that opens the card, if it has one: a move to another part of it loses nothing. */
  ownPath?: string | null;
  /** `unsaved` tells of typed words too, or they are still there after the card has closed. */
  knowsItsWords?: boolean;
}

/**
 * Holds the unsaved changes of a dialog's card for every leave. Returns the close for whatever may be pressed by mistake,
 * such as Escape: it asks first.
 */
export function useUnsavedCard(
  card: RefObject<HTMLElement | null>,
  { unsaved = false, ownPath = null, knowsItsWords = false }: UnsavedCard,
  close: () => void,
): () => void {
  const { askToConfirm } = useContext(PlatformContext);
  const typed = useRef<TypedWords>(null);
  const latest = useLatest({ isLeaving: useAppLeaving(), knowsItsWords });
  useLayoutEffect(() => {
    if (!card.current) return;
    const words = watchTypedWords(card.current);
    typed.current = words;
    return () => {
      const { isLeaving, knowsItsWords: isKept } = latest.read();
      // A colleague may have deleted what the dialog is about.
      if (!isLeaving && !isKept) pageUnsavedWork.formGone(words.cutOff());
      words.stop();
    };
  }, [card, latest]);

  const isUnsaved = () =>
    (typeof unsaved === 'function' ? unsaved() : unsaved) ||
    (!knowsItsWords && typed.current?.areUnsaved() === true);
  const isOwn = (leave: Leave) =>
    typeof leave === 'object' && (leave.byScreen === true || leave.to.split(/[?#]/, 1)[0] === ownPath);
  useUnsavedWork({
    questionBefore: (leave) => (!isOwn(leave) && isUnsaved() ? UNSAVED_BOX_QUESTION : null),
  });

  return () => {
    endTyping();
    if (!askToConfirm || !isUnsaved()) return close();
    void askToConfirm.ask(UNSAVED_BOX_QUESTION).then((yes) => yes && close());
  };
}
