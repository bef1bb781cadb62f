import { useLatePart } from '@velmora/shell/frame/late-part/use-late-part';
import type { WebPushNoticesProps } from './web-push-notices';

const loadNotices = () => import('./web-push-notices');

/** Loads the notices on first use, so that a client without web push never loads them. */
export function LateWebPushNotices(props: WebPushNoticesProps) {
  const late = useLatePart(loadNotices, true);
  return late && <late.WebPushNotices {...props} />;
}
