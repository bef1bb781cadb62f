import { readLocalText, writeLocalText } from '../../shared/local-texts';

/**
 * Stores on the device which clips are still being generated. The site only keeps a finished clip when it is asked for
 * it. So if the window was closed meanwhile, the program must ask at the next start. The ids are kept after a sign-out,
 * because only the person who paid can get the clip, and they may sign in again.
 */
export interface AwaitedClips {
  ids(): string[];
  add(id: string): void;
  remove(id: string): void;
}

export function createAwaitedClips(
  personId: string,
  texts = { read: readLocalText, write: writeLocalText },
): AwaitedClips {
  const key = `media-editor:awaited-clips:${personId}`;
  const ids = () => (texts.read(key) ?? '').split('\n').filter(Boolean);
  return {
    ids,
    add: (id) => texts.write(key, [...ids(), id].join('\n')),
    remove(id) {
      const others = ids().filter((each) => each !== id);
      if (others.length < ids().length) texts.write(key, others.join('\n'));
    },
  };
}
