import type { ClientWork } from '../../services/services';
import { useTabComesBack } from '../use-tab-comes-back';

/** Loads the page again when somebody else signed in while it was in the background. */
export function useSignInMarkCheck({
  signInCheck,
  reload,
}: Pick<ClientWork, 'signInCheck' | 'reload'>): void {
  useTabComesBack(async () => {
    if ((await signInCheck?.check()) === 'reload') reload();
  }, signInCheck !== undefined);
}
