import type { BridgeWire } from '../shared/bridge-wire';

/** Puts the one object on the main page and on the Find Bar's page. */
export function exposeVelmoraDesktop(wire: BridgeWire): void {
  wire.expose('velmoraDesktop', { client: { platform: wire.platform } });
}
