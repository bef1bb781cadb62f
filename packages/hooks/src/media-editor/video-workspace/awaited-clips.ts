import { readLocalText, writeLocalText } from '../../shared/local-texts';

/**
 * The jobs whose clips a person still waits for on this device. The site keeps a finished clip only once it is asked for
 * it, so a window that was closed in the middle of a make has to ask at its next start. A sign-out keeps the ids: the
 * site answers only the person who paid for the clip, and they may sign in again.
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
