import type { BridgeWire } from '../../shared/bridge-wire';
import { type PageStart, viewOfFrameName } from '../../shared/stand-in/desk';
import { startDesk } from './desk';
import { createPageWire } from './page-wire';

/** The stand-in wraps this script in a function with this parameter. */
declare const pageStart: PageStart;

/** Runs before a page's own scripts, once in the page's world and once in an isolated world. */
export function startInPage(scripts: Record<string, (wire: BridgeWire) => void>): void {
  if (self.origin !== pageStart.origin || location.pathname.startsWith('/-/')) return;
  const view = viewOfFrameName(self.name);
  const isOwnPage = self === self.top || view !== undefined;
  if (!isOwnPage) return;
  if (pageStart.world === 'desk') {
    startDesk(view ? `${pageStart.window}/${view.id}` : pageStart.window);
    return;
  }
  const name = view?.bridgeScript ?? pageStart.bridgeScript;
  const start = scripts[name];
  if (!start) throw new Error(`There is no bridge script "${name}".`);
  if (view) leaveTheFocusBelow();
  start(createPageWire(pageStart.platform));
}

/** A hidden page would take the focus of the page below when it loads, which does not happen in Electron. */
function leaveTheFocusBelow(): void {
  const isSeen = () => !(frameElement as HTMLIFrameElement | null)?.inert;
  const { focus } = HTMLElement.prototype;
  HTMLElement.prototype.focus = function (options) {
    if (isSeen()) focus.call(this, options);
  };
  // `select` takes the focus too.
  const { select } = HTMLInputElement.prototype;
  HTMLInputElement.prototype.select = function () {
    if (isSeen()) select.call(this);
  };
}
