import { createLatestGate } from '@velmora/core/async/latest-gate';
import { withGrant, withoutGrant, withoutPerson, withPermissions } from '@velmora/core/permission/grant-list';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import type {
  Grant,
  Grantee,
  GranteeCandidate,
  GranteeKind,
  NamedPerson,
  PermissionAnswer,
  PermissionFields,
  SentPermissionFields,
} from '@velmora/core/permission/permission-answer';
import {
  fieldsOverNewest,
  saveFieldsOf,
  type PermissionDraft,
} from '@velmora/core/permission/permission-draft';
import type { PermissionReads } from '@velmora/core/permission/permission-requests';
import { rememberLast } from '@velmora/core/async/remember-last';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createGrantCandidatesStore, type GrantCandidatesState } from './grant-candidates-store';

export interface PermissionDraftCommands {
  /** Reads the permissions of the item again and drops all edits. Never rejects. Only the newest call counts. */
  load(isNew?: boolean): Promise<void>;
  /** Tries again to read the permissions or the candidates after a failure. */
  readAgain(): void;
  add(grant: Grant): void;
  changePermissions(grantee: Grantee, permissions: readonly string[]): void;
  remove(grantee: Grantee): void;
  pickOwner(person: NamedPerson): void;
  /**
   * Selects another place and shows its initial list. If it is the place where the item is saved, shows the saved list.
   */
  pickPlace(value: string): void;
  findPerson(email: string): Promise<NamedPerson | null>;
  /**
   * Returns the permissions for the save request, as they are shown. Empty until they were read, and for people who may
   * not change them.
   */
  saveFields(): SentPermissionFields;
  /** For a saved item. Keeps what others have changed in the Grant List since it was read. */
  fieldsOverNewest(): PermissionFields;
}

export type PermissionDraftState = PermissionDraft & PermissionDraftCommands;
export type PermissionDraftStore = StoreApi<PermissionDraftState>;

/** The last response, and the edits made since. */
interface Held extends Pick<PermissionDraft, 'status' | 'owner' | 'place' | 'grants'> {
  isNew: boolean;
  saved: PermissionAnswer;
}

const NOTHING_READ: PermissionAnswer = {
  owner: null,
  place: null,
  places: [],
  grants: [],
  may_manage: false,
  may_change_owner: false,
  may_change_place: false,
  words: [],
  kinds: [],
  candidates: '',
  people: '',
};

/** The store for all 權限 tabs and dialogs. */
export function createPermissionDraftStore(reads: PermissionReads): PermissionDraftStore {
  const candidates = createGrantCandidatesStore((address) => reads.readCandidates(address));
  const draftOf = createDraftDerivation();
  const gate = createLatestGate();
  let held: Held = { status: 'loading', isNew: false, ...uneditedOf(NOTHING_READ) };

  const publish = () => store.setState(draftOf(held, candidates.getState()));
  const hold = (change: Partial<Held>) => {
    held = { ...held, ...change };
    publish();
  };

  const store: PermissionDraftStore = createStore<PermissionDraftState>((_set, get) => ({
    ...draftOf(held, candidates.getState()),

    async load(isNew = false) {
      const isNewest = gate.begin();
      hold({ status: 'loading', isNew });
      const answer = await reads.readPermissions().catch(() => null);
      if (!isNewest()) return;
      if (!answer) return hold({ status: 'failed' });
      hold({ status: 'ready', ...uneditedOf(answer) });
      if (answer.may_manage) await candidates.getState().load(answer.candidates);
    },

    readAgain() {
      if (held.status === 'failed') return void get().load(held.isNew);
      const place = held.saved.places.find((each) => each.value === held.place?.value);
      void candidates.getState().load(place?.candidates ?? held.saved.candidates);
    },

    add(grant) {
      const member = get().people.some(({ id }) => id === grant.id);
      hold({ grants: withGrant(held.grants, grant.kind === MEMBER_KIND ? { ...grant, member } : grant) });
    },
    changePermissions: (grantee, permissions) =>
      hold({ grants: withPermissions(held.grants, grantee, permissions) }),
    remove: (grantee) => hold({ grants: withoutGrant(held.grants, grantee) }),
    pickOwner: ({ id, name }) => hold({ owner: { id, name } }),

    pickPlace(value) {
      const { saved } = held;
      const place = saved.places.find((each) => each.value === value);
      if (!place || value === held.place?.value) return;
      const grants = copyOf(value === saved.place?.value ? saved.grants : (place.grants ?? []));
      hold({ place, grants: saved.owner ? withoutPerson(grants, saved.owner.id) : grants });
      if (saved.may_manage) void candidates.getState().load(place.candidates);
    },

    findPerson: (email) => reads.findPerson(held.saved.people, email),
    saveFields: () => saveFieldsOf(get(), held.isNew),
    fieldsOverNewest: () => fieldsOverNewest(get(), async () => (await reads.readPermissions()).grants),
  }));

  candidates.subscribe(publish);
  return store;
}

const copyOf = (grants: readonly Grant[]) => grants.map((row) => ({ ...row, words: [...row.words] }));

const uneditedOf = (saved: PermissionAnswer) => ({
  saved,
  owner: saved.owner,
  place: saved.place,
  grants: copyOf(saved.grants),
});

/**
 * The derived lists keep their objects when something else is edited, because a new list resets the selection in 權限管理.
 */
function createDraftDerivation(): (held: Held, offered: GrantCandidatesState) => PermissionDraft {
  const peopleOf = rememberLast((all: readonly GranteeCandidate[]) =>
    all.filter(({ kind }) => kind === MEMBER_KIND),
  );
  const withoutOwner = rememberLast((all: readonly GranteeCandidate[], ownerId: string | undefined) =>
    all.filter(({ kind, id }) => kind !== MEMBER_KIND || id !== ownerId),
  );
  /** A new owner needs no permissions. Theirs are kept in the draft, and are shown again if somebody else is chosen. */
  const withoutNewOwner = rememberLast((all: readonly Grant[], newOwnerId: string | undefined) =>
    newOwnerId === undefined ? all : withoutPerson(all, newOwnerId),
  );
  const joinedKinds = rememberLast((own: readonly GranteeKind[], more: readonly GranteeKind[]) => [
    ...own,
    ...more.filter(({ value }) => !own.some((kind) => kind.value === value)),
  ]);

  return ({ status, isNew, saved, owner, place, grants }, offered) => ({
    status,
    owner,
    mayChangeOwner: saved.may_change_owner && !isNew,
    memberKind: offered.kinds.find(({ value }) => value === MEMBER_KIND) ?? null,
    people: peopleOf(offered.candidates),
    place,
    places: saved.places,
    mayChangePlace: saved.may_change_place,
    moves: !isNew && place?.value !== saved.place?.value,
    handsOver: !isNew && owner?.id !== saved.owner?.id,
    grants: withoutNewOwner(grants, owner?.id === saved.owner?.id ? undefined : owner?.id),
    savedGrants: saved.grants,
    mayManage: saved.may_manage,
    permissionOptions: saved.words,
    kinds: joinedKinds(saved.kinds, offered.kinds),
    candidateStatus: offered.status,
    candidateKinds: offered.kinds,
    candidates: withoutOwner(offered.candidates, owner?.id),
  });
}
