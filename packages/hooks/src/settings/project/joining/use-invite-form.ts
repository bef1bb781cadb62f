import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLateRefusal } from '../../../form/use-late-refusal';
import { useInvitationWrites } from './invitation-writes';
import { createInviteForm, mayInvite } from './invite-form-store';

/** The form in an invitation dialog. The dialog may be closed while an invitation is being sent. */
export function useInviteForm(projectId: string, onRefusedLate: (words: string) => void) {
  const { invite } = useInvitationWrites(projectId);
  const [store] = useState(() =>
    createInviteForm({ invite: (address) => pageUnsavedWork.untilSaved(invite(address)) }),
  );
  const form = useStore(store);
  useLateRefusal({
    form: store,
    isSending: ({ sending }) => sending,
    refusalOf: ({ error }) => error,
    nameOf: ({ address }) => address,
    tell: onRefusedLate,
  });
  const { email, error, address, hasOtherText, sending } = form;
  return {
    ...form,
    error: hasOtherText ? lateRefusalOf(address, error) : error,
    maySend: mayInvite(form),
    /** Whether the input contains an address besides the one that is being sent. */
    isUnsent: email.trim() !== (sending ? address : ''),
  };
}
