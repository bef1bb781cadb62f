import { isWorkspaceAppName } from '../../workspace/workspace-apps';
import type { NotificationDestination } from './notification-requests';

/** The `app` of a notification that a workflow sent with a link. */
export const NOTIFICATION_LINK = 'link';

const WHOLE_HTTP_ADDRESS = /^https?:\/\/[^/]/i;

/** Null unless it is a path of the site. Some texts look like a path, but a browser would open another site. */
export function sitePathOf(path: unknown): string | null {
  return typeof path === 'string' && /^\/(?!\/)/.test(path) && isPlainlyWritten(path) ? path : null;
}

/** The path of an app in the workspace, which every client can show. Null for anything else. */
export function workspaceLinkOf(path: unknown): string | null {
  const sitePath = sitePathOf(path);
  return isWorkspaceAppName(sitePath?.slice(1).split(/[/?#]/, 1)[0]) ? sitePath : null;
}

/** The address of another website. Null if it could run a script or hide its real host. */
export function outsideLinkOf(url: unknown): string | null {
  if (typeof url !== 'string' || !WHOLE_HTTP_ADDRESS.test(url) || !isPlainlyWritten(url)) return null;
  const address = URL.parse(url);
  return address && !address.username && !address.password ? url : null;
}

export function notificationLinkOf(go: NotificationDestination | null): string | null {
  return go?.app === NOTIFICATION_LINK ? workspaceLinkOf(go.path) : null;
}

export function notificationOutsideLinkOf(go: NotificationDestination | null): string | null {
  return go?.app === NOTIFICATION_LINK ? outsideLinkOf(go.url) : null;
}

/** Browsers remove some of these characters from an address, and treat a backslash as a slash. */
function isPlainlyWritten(text: string): boolean {
  return ![...text].some((character) => character === '\\' || isSpaceOrControl(character));
}

function isSpaceOrControl(character: string): boolean {
  const code = character.charCodeAt(0);
  return code <= 32 || code === 127 || /\s/.test(character);
}
