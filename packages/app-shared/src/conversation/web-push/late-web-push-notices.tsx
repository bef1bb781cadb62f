import { useLatePart } from '@velmora/shell/frame/late-part/use-late-part';
import type { WebPushNoticesProps } from './web-push-notices';

const loadNotices = () => import('./web-push-notices');

/** Loads the notices when they are first needed, so that a client without web push never loads them. */
export function LateWebPushNotices(props: WebPushNoticesProps) {
  const late = useLatePart(loadNotices, true);
  return late && <late.WebPushNotices {...props} />;
}
