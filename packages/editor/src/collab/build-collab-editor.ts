import type { CollabOptions, CollabParts } from './collab-parts';

/**
 * Loads the libraries for a shared body when they are first needed. Returns null if the body was closed meanwhile.
 */
export async function buildCollabEditor(
  options: CollabOptions & { isClosed(): boolean },
): Promise<CollabParts | null> {
  const { createCollabParts } = await import('./collab-parts');
  // Nothing may be created for a closed body, because an awareness starts a timer that nobody would stop.
  return options.isClosed() ? null : createCollabParts(options);
}
