import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { endTyping, ifTypingIsCutOff } from '@velmora/core/web/keyboard/current-typing';
import { awaitsBlocks } from '@velmora/core/web/document/late-blocks';
import { watchTypedWords, type TypedWords } from '@velmora/core/web/keyboard/typed-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { Leave } from '@velmora/core/workspace/unsaved-work';
import { useContext, useLayoutEffect, useRef, type RefObject } from 'react';
import { PlatformContext } from '../platform/platform-context';
import { useCloseWithPage } from './use-close-with-page';
import { useLatest } from './use-latest';
import { useUnsavedWork } from './use-unsaved-work';

export interface UnsavedCard {
  /** Whether the dialog has unsaved changes. Text that was typed into it counts even without this. */
  unsaved?: boolean | (() => boolean);
  /**
   * The address of the dialog, if it has one. Navigating to another part of it loses nothing. A dialog without an address
   * closes when the person goes back to another page.
   */
  ownPath?: string | null;
  /** True if `unsaved` includes typed text, or if that is kept after the dialog was closed. */
  handlesTypedText?: boolean;
}

/**
 * Asks before the unsaved changes of a dialog are lost, however the person leaves. Returns a function that closes the
 * dialog. Use it for everything that may be pressed by mistake, such as Escape, because it asks first.
 */
export function useUnsavedCard(
  card: RefObject<HTMLElement | null>,
  { unsaved = false, ownPath = null, handlesTypedText = false }: UnsavedCard,
  close: () => void,
): () => void {
  const { askToConfirm } = useContext(PlatformContext);
  const typed = useRef<TypedWords>(null);
  const isUnsaved = () =>
    (typeof unsaved === 'function' ? unsaved() : unsaved) ||
    (!handlesTypedText && typed.current?.areUnsaved() === true) ||
    awaitsBlocks(card.current);
  const latest = useLatest(isUnsaved);
  useLayoutEffect(() => {
    if (!card.current) return;
    const words = watchTypedWords(card.current);
    typed.current = words;
    return () => {
      // If the dialog was closed without a question, for example because a colleague has deleted its item, the typed
      // text is offered for copying.
      const text = latest.read()() && words.interruptedText();
      if (text) ifTypingIsCutOff(() => pageUnsavedWork.offerTypedText(text));
      words.stop();
    };
  }, [card, latest]);
  useCloseWithPage(close, ownPath === null);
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
