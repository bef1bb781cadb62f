import type { CdpConnection } from './cdp-connection';

/**
 * Returns the id of the window that contains a target, or null if Chrome does not know it. Never cached, because
 * people drag tabs to other windows.
 */
export function windowOf(connection: CdpConnection, targetId: string): Promise<number | null> {
  return connection.send<{ windowId?: number }>('Browser.getWindowForTarget', { targetId }).then(
    ({ windowId }) => windowId ?? null,
    () => null,
  );
}

/** Restores the window that contains a target, if it is minimized. */
export async function restore(connection: CdpConnection, targetId: string): Promise<void> {
  const windowId = await windowOf(connection, targetId);
  if (windowId === null) return;
  const { bounds } = await connection.send<{ bounds: { windowState?: string } }>('Browser.getWindowBounds', {
    windowId,
  });
  if (bounds.windowState !== 'minimized') return;
  await connection.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
}
