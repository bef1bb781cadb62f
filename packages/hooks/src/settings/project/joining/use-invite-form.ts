import { useState } from 'react';
import { useStore } from 'zustand';
import { useInvitationWrites } from './invitation-writes';
import { createInviteForm, mayInviteSend } from './invite-form-store';

/** The form of one opening of its dialog. */
export function useInviteForm(projectId: string) {
  const { invite } = useInvitationWrites(projectId);
  const [store] = useState(() => createInviteForm({ invite }));
  const form = useStore(store);
  return { ...form, maySend: mayInviteSend(form) };
}
