import type { CollabOptions, CollabParts } from './collab-parts';

/** Loads the libraries of a live body on first use. Returns null if the body was closed meanwhile. */
export async function buildCollabEditor(
  options: CollabOptions & { isClosed(): boolean },
): Promise<CollabParts | null> {
  const { createCollabParts } = await import('./collab-parts');
  // An awareness starts a timer of its own, which nobody would stop.
  return options.isClosed() ? null : createCollabParts(options);
}
