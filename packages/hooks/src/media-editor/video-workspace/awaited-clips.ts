import { readLocalText, writeLocalText } from '../../shared/local-texts';

/**
 * The jobs whose clips this device still waits for. The site keeps a finished clip only once it is asked for it, so a
 * window that was closed in the middle of a make has to ask at its next start.
 */
export interface AwaitedClips {
  ids(): string[];
  add(id: string): void;
  remove(id: string): void;
}

const KEY = 'media-editor:awaited-clips';

export function createAwaitedClips(texts = { read: readLocalText, write: writeLocalText }): AwaitedClips {
  const ids = () => (texts.read(KEY) ?? '').split('\n').filter(Boolean);
  return {
    ids,
    add: (id) => texts.write(KEY, [...ids(), id].join('\n')),
    remove(id) {
      const others = ids().filter((each) => each !== id);
      if (others.length < ids().length) texts.write(KEY, others.join('\n'));
    },
  };
}
