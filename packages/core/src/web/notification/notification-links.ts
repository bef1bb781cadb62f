import { isWorkspaceAppName } from '../../workspace/workspace-apps';
import type { NotificationDestination } from './notification-requests';

/** The word of a notice that a workflow sent with a link. */
export const NOTIFICATION_LINK = 'link';

const WHOLE_HTTP_ADDRESS = /^https?:\/\/[^/]/i;

/** A path of the site. What a browser could read as another site's address is none. */
export function sitePathOf(path: unknown): string | null {
  return typeof path === 'string' && /^\/(?!\/)/.test(path) && isPlainlyWritten(path) ? path : null;
}

/** A path into an app of the workspace, which every client draws by itself. */
export function workspaceLinkOf(path: unknown): string | null {
  const sitePath = sitePathOf(path);
  return isWorkspaceAppName(sitePath?.slice(1).split(/[/?#]/, 1)[0]) ? sitePath : null;
}

/** An address beyond the workspace that can neither run a script nor hide its host behind a name. */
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

/** Browsers drop some of these characters from an address, and read a backslash as a slash. */
function isPlainlyWritten(text: string): boolean {
  return ![...text].some((character) => character === '\\' || isSpaceOrControl(character));
}

function isSpaceOrControl(character: string): boolean {
  const code = character.charCodeAt(0);
  return code <= 32 || code === 127 || /\s/.test(character);
}
