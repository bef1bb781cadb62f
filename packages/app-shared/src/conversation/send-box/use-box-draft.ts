import { editDraftFor } from '@velmora/core/conversation/send-box/edit-draft';
import type { PickedUploadsState } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { pickedItemOf, removeAssets } from './attachments/send-box-uploads';
import type { BoxFillSources, BoxFills } from './use-box-fills';

/** The edit of an earlier message that the next send makes. */
export interface BoxDraft {
  replacesMessageId: string;
  end(): void;
  /** Ends the edit without sending it, and removes the attachments of the edited message from the box. */
  giveUp(): void;
}

/**
 * An edit draft is kept when the box is unmounted, and nothing on the screen shows that it exists. So it counts only in
 * the box that took its text. Otherwise a new question would silently replace the last turn.
 */
export function useBoxDraft(
  { editDraft, conversationId, onEditDraftEnded }: BoxFillSources & { onEditDraftEnded?: () => void },
  { count, filledDraftStart }: BoxFills,
  attachments: PickedUploadsState,
): BoxDraft | null {
  const draft = editDraftFor(editDraft, conversationId);
  const isForgotten = draft !== null && draft.startedAt !== filledDraftStart;
  const latestOnEnded = useLatest(onEditDraftEnded);

  useEffect(() => {
    if (isForgotten) latestOnEnded.read()?.();
  }, [isForgotten, latestOnEnded]);

  const attachEdited = useEffectEvent(() => {
    const attached = attachments.items.map(({ assetId }) => assetId);
    const edited = (!isForgotten && draft?.assets) || [];
    attachments.putBack(edited.filter(({ id }) => !attached.includes(id)).map(pickedItemOf));
  });
  useLayoutEffect(() => {
    if (count > 0) attachEdited();
  }, [count]);

  if (!draft || isForgotten) return null;
  const end = () => onEditDraftEnded?.();
  return {
    replacesMessageId: draft.messageId,
    end,
    giveUp() {
      removeAssets(attachments, draft.assets ?? []);
      end();
    },
  };
}
