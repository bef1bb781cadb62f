import { useLayoutEffect, useState } from 'react';
import type { ChatParts } from '../../chat/chat-parts';
import { createParticipantPicker, type ParticipantPicker } from './participant-picker';
import { createWorkflowCandidatePicker, type WorkflowCandidatePicker } from './workflow-candidate-picker';

// A picker is created when its dialog is mounted, and ignores later changes of the arguments. Its first read starts
// before the first paint, because otherwise the dialog would say for a moment that nobody was found.

export function useParticipantPicker(
  { http }: Pick<ChatParts, 'http'>,
  selectedIds: readonly string[],
): ParticipantPicker {
  const [{ picker, firstIds }] = useState(() => ({
    picker: createParticipantPicker(http),
    firstIds: selectedIds,
  }));
  useLayoutEffect(() => {
    void picker.getState().load(firstIds);
    return picker.getState().dispose;
  }, [picker, firstIds]);
  return picker;
}

export function useWorkflowCandidatePicker(
  { http }: Pick<ChatParts, 'http'>,
  conversationId: string,
): WorkflowCandidatePicker {
  const [picker] = useState(() => createWorkflowCandidatePicker(http, conversationId));
  useLayoutEffect(() => {
    void picker.getState().load();
    return picker.getState().dispose;
  }, [picker]);
  return picker;
}
