import type { SignOutOutcome, ToastService } from '../../services/services';

const NOT_FINISHED: Record<Exclude<SignOutOutcome, 'signed-out'>, string> = {
  'needs-connection': '需要連線才能登出。',
  incomplete: '沒有完成登出網站，請連上網路後再按一次登出。',
};

/** Signs out through the client, and shows a toast if that was not completed. */
export function createSignOutAction({
  signOut,
  toast,
}: {
  signOut(): Promise<SignOutOutcome>;
  toast: ToastService;
}): () => Promise<SignOutOutcome> {
  return async () => {
    const outcome = await signOut();
    // After a completed sign-out, the page is already being left.
    if (outcome !== 'signed-out') toast.show({ title: NOT_FINISHED[outcome], tone: 'warning' });
    return outcome;
  };
}
