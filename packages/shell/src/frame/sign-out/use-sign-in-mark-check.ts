import type { ClientWork } from '../../services/services';
import { useTabComesBack } from '../use-tab-comes-back';

/** Reloads the page if somebody else has signed in while it was in the background. */
export function useSignInMarkCheck({
  signInCheck,
  reload,
}: Pick<ClientWork, 'signInCheck' | 'reload'>): void {
  useTabComesBack(async () => {
    if ((await signInCheck?.check()) === 'reload') reload();
  }, signInCheck !== undefined);
}
