import type { CdpConnection } from '../chrome/cdp-connection';
import { attachTo } from './chrome-tab-session';

/**
 * A DevTools session can draw only one rectangle over its page, so each further rectangle needs its own session,
 * called a layer.
 */
export interface ChromeTabLayers {
  sendOnLayer(layer: number, method: string, params?: object): Promise<unknown>;
  /** Closes the layers, which removes their rectangles. Never fails. */
  dropLayers(): Promise<void>;
}

export function createChromeTabLayers(connection: CdpConnection, targetId: string): ChromeTabLayers {
  const layers = new Map<number, Promise<string>>();

  function sessionOf(layer: number): Promise<string> {
    const known = layers.get(layer);
    if (known) return known;
    const attach = attachTo(connection, targetId);
    layers.set(layer, attach);
    attach.catch(() => layers.get(layer) === attach && layers.delete(layer));
    return attach;
  }

  return {
    sendOnLayer: async (layer, method, params) => connection.send(method, params, await sessionOf(layer)),
    async dropLayers() {
      const dropped = [...layers.values()];
      layers.clear();
      await Promise.allSettled(
        dropped.map(async (attach) =>
          connection.send('Target.detachFromTarget', { sessionId: await attach }),
        ),
      );
    },
  };
}
