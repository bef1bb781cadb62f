import { errorMessage } from '@velmora/core/http/failure-lines';
import { lateRefusalOf, SAVE_FAILED } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useIsMounted } from '../shared/use-is-mounted';

export type SaveAfterLeave = <Answer>(save: Promise<Answer>, text?: string) => Promise<Answer>;

/**
 * For a form or a switch that lets the person leave while it is being saved. Pass each save to the returned function. If
 * the site refuses it after they have left, a toast tells the reason and offers the text, if there is any, for copying.
 * `name` says in that toast what was not saved.
 */
export function useSaveAfterLeave(name?: string): SaveAfterLeave {
  const isMounted = useIsMounted();
  return async (save, text = '') => {
    try {
      // Without a text, closing the window loses nothing that was typed.
      return await (text ? pageUnsavedWork.untilSaved(save) : save);
    } catch (error) {
      const reason = errorMessage(error, SAVE_FAILED);
      if (!isMounted()) pageUnsavedWork.offerTypedText(text, name ? lateRefusalOf(name, reason) : reason);
      throw error;
    }
  };
}
