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
  /** Null for a reader, who sends nothing and sees no carets. */
  object: Awareness | null;
  /** Only the first channel is taken. */
  bindChannel(channel: PresenceChannel): void;
  stop(): void;
}

export interface AwarenessWhisper {
  update: number[];
}

const EVENT = 'awareness';
const FIELD = 'user';

/** The most carets that wait for the text in which they stand. */
const MOST_EARLY = 200;

const NO_SENDER =
  '[collab] a whisper arrived with no sender id, so no remote caret is drawn. Check that the setting ' +
  '`accept_client_events_from` of the socket server is `members`, then restart the process of the socket server.';

/**
 * The editor draws the others' carets anew at every "change", also of its own caret: a second pass over the body
 * for each key. Somebody who writes alone is spared it. Whispers follow "update", and still go out.
 */
class QuietAwareness extends Awareness {
  override emit(name: string, args: unknown[]): void {
    const isOwnMoveAlone = name === 'change' && args[1] === 'local' && this.states.size <= 1;
    if (!isOwnMoveAlone) super.emit(name, args);
  }
}

/** Carries carets from window to window over the presence channel. They are never saved. */
export function startAwareness({ doc, person, memberOf, mayEdit, channel }: AwarenessOptions): BodyAwareness {
  if (!mayEdit) return { object: null, bindChannel() {}, stop() {} };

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

  function hear(body: unknown, envelope: WhisperEnvelope | undefined): void {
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
      applyWhatHasItsWords();
    } catch (error) {
      console.warn('[collab] a whisper could not be read and was passed over', error);
    }
  }

  // A caret is whispered at once, but the letter that it stands behind comes later, through the site. Until then
  // it could not be drawn, so the caret of somebody who types stays where it was.
  function applyWhatHasItsWords(): void {
    const ready = early.filter(({ carets }) => carets.every((caret) => holdsPlacesOf(doc, caret)));
    early = early.filter((each) => !ready.includes(each));
    for (const { update } of ready) applyAwarenessUpdate(awareness, update, REMOTE);
  }

  function bindChannel(given: PresenceChannel): void {
    if (bound) return;
    bound = given;
    given.listenForWhisper(EVENT, hear);
  }

  awareness.setLocalStateField(FIELD, withColour(person));
  awareness.on('update', whisper);
  doc.on('update', applyWhatHasItsWords);
  if (channel) bindChannel(channel);

  return {
    object: awareness,
    bindChannel,
    stop() {
      // Whispered while the channel is still joined, so that the other windows take the caret down.
      removeAwarenessStates(awareness, [doc.clientID], 'leaving');
      isStopped = true;
      awareness.off('update', whisper);
      doc.off('update', applyWhatHasItsWords);
      awareness.destroy();
    },
  };
}

const count = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
const id = v.nullish(v.object({ client: count, clock: count }));
const position = v.pipe(
  v.object({ type: id, item: id, tname: v.nullish(v.literal(BODY_FRAGMENT)), assoc: v.optional(v.number()) }),
  v.check(({ type, item, tname }) => Boolean(type ?? item ?? tname)),
);
const caretState = v.object({ cursor: v.object({ anchor: position, head: position }) });
type Caret = v.InferOutput<typeof caretState>['cursor'];

function holdsPlacesOf({ store }: Doc, { anchor, head }: Caret): boolean {
  const parts = [anchor.item, anchor.type, head.item, head.type];
  return parts.every((part) => !part || part.clock < getState(store, part.client));
}

/**
 * Name and colour come from the site's member list, whatever the sender wrote. Of the rest only a well-formed
 * caret is kept: another would throw inside the editor at every change. Null is the removal of a state.
 */
function stateOf(sender: PresenceMember, sent: unknown) {
  if (sent === null) return null;
  const caret = v.safeParse(caretState, sent);
  return { [FIELD]: withColour(sender), cursor: caret.success ? caret.output.cursor : null };
}
