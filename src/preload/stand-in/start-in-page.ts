import type { BridgeWire } from '../../shared/bridge-wire';
import { type PageStart, viewOfFrameName } from '../../shared/stand-in/desk';
import { startDesk } from './desk';
import { createPageWire } from './page-wire';

/** Handed by the stand-in, which wraps this script in a function with this argument. */
declare const pageStart: PageStart;

/** Runs before a page's own scripts, once in the page's world and once in a world apart. */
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

/** A page that nobody sees takes the focus of the page below as it loads, which a desktop would not let it. */
function leaveTheFocusBelow(): void {
  const isSeen = () => !(frameElement as HTMLIFrameElement | null)?.inert;
  const { focus } = HTMLElement.prototype;
  HTMLElement.prototype.focus = function (options) {
    if (isSeen()) focus.call(this, options);
  };
  // It takes the focus too.
  const { select } = HTMLInputElement.prototype;
  HTMLInputElement.prototype.select = function () {
    if (isSeen()) select.call(this);
  };
}
