import * as v from 'valibot';
import { personColourValue } from '../../document/person-colour';
import { systemTimers, type Timers } from '../../time/timers';
import type { PresenceChannel } from './collab-socket';
import { createMemberList, type MemberList } from './member-list';

export const BODY_WRITTEN = '.body.written';

/**
 * An agent or a workflow does not stay on the page, so its picture and caret disappear this long after its last change.
 */
export const WRITER_SHOWN_MS = 6000;

const bodyWrittenShape = v.object({
  writer: v.object({ kind: v.string(), id: v.union([v.string(), v.number()]), name: v.string() }),
  /** The index of the top-level block that was changed last. */
  last_block: v.fallback(v.nullable(v.pipe(v.number(), v.integer())), null),
});

export type BodyWrittenEvent = v.InferOutput<typeof bodyWrittenShape>;

export interface ShownWriter {
  key: string;
  name: string;
  colour: string;
  block: number;
}

export interface WriterCaretMoves {
  show(writer: ShownWriter): void;
  hide(key: string): void;
}

export interface BodyWriters extends MemberList {
  listen(channel: PresenceChannel | null): void;
  stop(): void;
}

/** The agents and workflows that have just changed a body. `caret` returns null until the editor is loaded. */
export function createBodyWriters(
  caret: () => WriterCaretMoves | null,
  timers: Pick<Timers, 'after'> = systemTimers,
): BodyWriters {
  const { replace, ...list } = createMemberList();
  const removals = new Map<string, () => void>();
  let listening: { channel: PresenceChannel; handler(body: unknown): void } | null = null;

  const membersExcept = (key: string) => list.members().filter(({ id }) => id !== key);

  function showWriter({ writer: { kind, id, name }, last_block: block }: BodyWrittenEvent): void {
    const key = `${kind}:${id}`;
    replace([...membersExcept(key), { id: key, name }]);
    if (block !== null) caret()?.show({ key, name, colour: personColourValue(key), block });

    removals.get(key)?.();
    removals.set(
      key,
      timers.after(WRITER_SHOWN_MS, () => removeWriter(key)),
    );
  }

  function removeWriter(key: string): void {
    removals.delete(key);
    replace(membersExcept(key));
    caret()?.hide(key);
  }

  return {
    ...list,
    listen(channel) {
      if (!channel || listening) return;
      const handler = (body: unknown) => {
        const event = v.safeParse(bodyWrittenShape, body);
        if (event.success && listening?.handler === handler) showWriter(event.output);
      };
      listening = { channel, handler };
      channel.listen(BODY_WRITTEN, handler);
    },
    stop() {
      listening?.channel.stopListening(BODY_WRITTEN, listening.handler);
      listening = null;
      for (const cancel of removals.values()) cancel();
      removals.clear();
    },
  };
}
