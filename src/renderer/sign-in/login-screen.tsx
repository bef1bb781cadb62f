/*
 * Draws the Login Screen from the session's state and passes clicks back to it. The component
 * holds no state of its own: a click calls `signIn`, the store changes `waiting` and `message`,
 * and the screen is drawn again.
 */
import { Logo } from '@velmora/ui/brand/logo';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { Spinner } from '@velmora/ui/status/spinner';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import type { LoginSession } from './login-session';

/**
 * While waiting, the button is only marked `aria-disabled`, so it keeps the focus and still
 * receives clicks; the session ignores these. The spinner takes the place of the label, which
 * stays readable for screen readers. Cancelling does not change the screen directly: `waiting`
 * ends once the running sign-in has returned its outcome.
 */
export function LoginScreen({ session }: { session: StoreApi<LoginSession> }) {
  const { waiting, message, signIn, cancel } = useStore(session);
  return (
    <main data-test="login-screen" className="flex h-full overflow-y-auto bg-canvas p-6">
      <div className="m-auto flex w-full max-w-105 flex-col items-center text-center">
        <Logo />
        <h1 className="mt-5 text-3xl font-semibold">Velmora</h1>
        <p className="mt-2 text-read text-muted">將在瀏覽器開啟 Velmora 的登入頁</p>
        {/* The lines around the button always take up space, so that it does not move when it is clicked. */}
        <div className="mt-2 mb-3 flex min-h-10 items-end">
          {message !== null && (
            <StatusText tone="error" role="alert" className="text-balance">
              {message}
            </StatusText>
          )}
        </div>
        <div className="flex w-60 flex-col items-center gap-3">
          <Button
            data-test="login-button"
            className="h-9.5 w-full"
            aria-disabled={waiting}
            aria-busy={waiting}
            onClick={() => void signIn()}
          >
            {waiting && (
              <span data-test="login-spinner" className="flex">
                <Spinner size="4" tone="quiet" className="border-white/40 border-t-white" />
              </span>
            )}
            <span className={waiting ? 'sr-only' : undefined}>登入</span>
          </Button>
          <div className="h-8">
            {waiting && (
              <p className="text-sm text-muted">
                請在瀏覽器完成登入{' '}
                <Button variant="link" data-test="login-cancel" onClick={cancel}>
                  取消
                </Button>
              </p>
            )}
          </div>
        </div>
      </div>
    </main>
  );
}
