import type { SignOutOutcome, ToastService } from '../../services/services';

const NOT_FINISHED: Record<Exclude<SignOutOutcome, 'signed-out'>, string> = {
  'needs-connection': '需要連線才能登出。',
  incomplete: '沒有完成登出網站，請連上網路後再按一次登出。',
};

/** Signs out through the client and says in a Toast when that did not finish. */
export function createSignOutAction({
  signOut,
  toast,
}: {
  signOut(): Promise<SignOutOutcome>;
  toast: ToastService;
}): () => Promise<SignOutOutcome> {
  return async () => {
    const outcome = await signOut();
    // After a finished one the page is already leaving.
    if (outcome !== 'signed-out') toast.show({ title: NOT_FINISHED[outcome], tone: 'warning' });
    return outcome;
  };
}
