import { errorMessage } from '@velmora/core/http/failure-lines';
import { SAVE_FAILED } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useIsMounted } from '../shared/use-is-mounted';

export type SaveAfterLeave = <Answer>(save: Promise<Answer>, text: string) => Promise<Answer>;

/**
 * For a form that lets the person leave while its text is being saved. Pass each save to the returned function. If the
 * site refuses it after the form was closed, the text is offered for copying, with the reason.
 */
export function useSaveAfterLeave(): SaveAfterLeave {
  const isMounted = useIsMounted();
  return async (save, text) => {
    try {
      return await pageUnsavedWork.untilSaved(save);
    } catch (error) {
      if (!isMounted()) pageUnsavedWork.offerTypedText(text, errorMessage(error, SAVE_FAILED));
      throw error;
    }
  };
}
