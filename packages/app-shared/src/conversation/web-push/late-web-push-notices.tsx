import { lazy, Suspense } from 'react';
import type { WebPushNoticesProps } from './web-push-notices';

const WebPushNotices = lazy(async () => ({ default: (await import('./web-push-notices')).WebPushNotices }));

/** Loads the notices on first use, so that a client without web push never loads them. */
export function LateWebPushNotices(props: WebPushNoticesProps) {
  return (
    <Suspense>
      <WebPushNotices {...props} />
    </Suspense>
  );
}
