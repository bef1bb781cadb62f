import type { CdpConnection } from './cdp-connection';

/** The id of the window that holds a target, or null if Chrome cannot tell. Never cached: people drag tabs. */
export function windowOf(connection: CdpConnection, targetId: string): Promise<number | null> {
  return connection.send<{ windowId?: number }>('Browser.getWindowForTarget', { targetId }).then(
    ({ windowId }) => windowId ?? null,
    () => null,
  );
}

/** Brings the window that holds a target back, if it is minimized. */
export async function restore(connection: CdpConnection, targetId: string): Promise<void> {
  const windowId = await windowOf(connection, targetId);
  if (windowId === null) return;
  const { bounds } = await connection.send<{ bounds: { windowState?: string } }>('Browser.getWindowBounds', {
    windowId,
  });
  if (bounds.windowState !== 'minimized') return;
  await connection.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
}
