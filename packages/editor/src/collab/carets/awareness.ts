import { withColour } from '@velmora/core/document/person-colour';
import { isRemote, REMOTE } from '@velmora/core/document/update-origin';
import { isRecord } from '@velmora/core/value/is-record';
import type { PresenceChannel, WhisperEnvelope } from '@velmora/core/web/collab/collab-socket';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import * as v from 'valibot';
import {
  applyAwarenessUpdate,
  Awareness,
  encodeAwarenessUpdate,
  modifyAwarenessUpdate,
  removeAwarenessStates,
} from 'y-protocols/awareness';
import { type Doc, getState } from 'yjs';
import { BODY_FRAGMENT } from '../body-document';

export interface AwarenessOptions {
  doc: Doc;
  person: PresenceMember;
  memberOf(id: string): PresenceMember | null;
  mayEdit: boolean;
  channel: PresenceChannel | null;
}

export interface BodyAwareness {
  /** Null for a person who can only read. They send nothing and see no carets. */
  awareness: Awareness | null;
  /** Only has an effect the first time. */
  bindChannel(channel: PresenceChannel): void;
  stop(): void;
}

export interface AwarenessWhisper {
  update: number[];
}

const EVENT = 'awareness';
const FIELD = 'user';

/** The maximum number of carets that wait until their text has arrived. */
const MOST_EARLY = 200;

const NO_SENDER =
  '[collab] a whisper arrived with no sender id, so no remote caret is drawn. Check that the setting ' +
  '`accept_client_events_from` of the socket server is `members`, then restart the process of the socket server.';

/**
 * The editor draws the others' carets again at every "change" event, even if only its own caret has moved. That would
 * mean a second pass over the body for each keystroke. So this does not send the event while the person is alone.
 * Messages to other windows depend on "update", and are still sent.
 */
class QuietAwareness extends Awareness {
  override emit(name: string, args: unknown[]): void {
    const isOwnMoveAlone = name === 'change' && args[1] === 'local' && this.states.size <= 1;
    if (!isOwnMoveAlone) super.emit(name, args);
  }
}

/** Sends carets from window to window over the presence channel. They are never saved. */
export function startAwareness({ doc, person, memberOf, mayEdit, channel }: AwarenessOptions): BodyAwareness {
  if (!mayEdit) return { awareness: null, bindChannel() {}, stop() {} };

  const awareness = new QuietAwareness(doc);
  let bound: PresenceChannel | null = null;
  let isStopped = false;
  let hasWarned = false;
  let early: { update: Uint8Array; carets: Caret[] }[] = [];

  function whisper(change: Record<'added' | 'updated' | 'removed', number[]>, origin: unknown): void {
    if (isRemote(origin)) return;
    const update = encodeAwarenessUpdate(awareness, [...change.added, ...change.updated, ...change.removed]);
    bound?.whisper(EVENT, { update: [...update] } satisfies AwarenessWhisper);
  }

  function receive(body: unknown, envelope: WhisperEnvelope | undefined): void {
    if (isStopped || !isRecord(body) || !Array.isArray(body.update)) return;
    if (envelope?.user_id == null) {
      if (!hasWarned) console.warn(NO_SENDER);
      hasWarned = true;
      return;
    }
    const sender = memberOf(String(envelope.user_id));
    if (!sender) return;
    try {
      const carets: Caret[] = [];
      const update = modifyAwarenessUpdate(Uint8Array.from(body.update as number[]), (sent) => {
        const state = stateOf(sender, sent);
        if (state?.cursor) carets.push(state.cursor);
        return state;
      });
      early = [...early.slice(1 - MOST_EARLY), { update, carets }];
      applyReadyCarets();
    } catch (error) {
      console.warn('[collab] a whisper could not be read and was ignored', error);
    }
  }

  // A caret is sent directly between windows, but the letter before it arrives later, through the site. Until then
  // the caret cannot be drawn, so it waits here, and the typing person's old caret stays visible.
  function applyReadyCarets(): void {
    const ready = early.filter(({ carets }) => carets.every((caret) => holdsPlacesOf(doc, caret)));
    early = early.filter((each) => !ready.includes(each));
    for (const { update } of ready) applyAwarenessUpdate(awareness, update, REMOTE);
  }

  function bindChannel(given: PresenceChannel): void {
    if (bound) return;
    bound = given;
    given.listenForWhisper(EVENT, receive);
  }

  awareness.setLocalStateField(FIELD, withColour(person));
  awareness.on('update', whisper);
  doc.on('update', applyReadyCarets);
  if (channel) bindChannel(channel);

  return {
    awareness,
    bindChannel,
    stop() {
      // Sent while the channel is still open, so that the other windows remove the caret.
      removeAwarenessStates(awareness, [doc.clientID], 'leaving');
      isStopped = true;
      awareness.off('update', whisper);
      doc.off('update', applyReadyCarets);
      awareness.destroy();
    },
  };
}

const count = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
const idShape = v.nullish(v.object({ client: count, clock: count }));
const positionShape = v.pipe(
  v.object({
    type: idShape,
    item: idShape,
    tname: v.nullish(v.literal(BODY_FRAGMENT)),
    assoc: v.optional(v.number()),
  }),
  v.check(({ type, item, tname }) => Boolean(type ?? item ?? tname)),
);
const caretStateShape = v.object({ cursor: v.object({ anchor: positionShape, head: positionShape }) });
type Caret = v.InferOutput<typeof caretStateShape>['cursor'];

function holdsPlacesOf({ store }: Doc, { anchor, head }: Caret): boolean {
  const parts = [anchor.item, anchor.type, head.item, head.type];
  return parts.every((part) => !part || part.clock < getState(store, part.client));
}

/**
 * Name and colour are taken from the site's list of members, whatever the sender wrote. Of the rest, only a valid
 * caret is used, because an invalid one would cause an error in the editor at every change. Null removes a state.
 */
function stateOf(sender: PresenceMember, sent: unknown) {
  if (sent === null) return null;
  const caret = v.safeParse(caretStateShape, sent);
  return { [FIELD]: withColour(sender), cursor: caret.success ? caret.output.cursor : null };
}
