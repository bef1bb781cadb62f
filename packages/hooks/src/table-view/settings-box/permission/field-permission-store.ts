import { createLatestGate } from '@velmora/core/async/latest-gate';
import { withGrant, withoutGrant, withPermissions } from '@velmora/core/permission/grant-list';
import { MEMBER_KIND, namesPeople } from '@velmora/core/permission/grantee-kinds';
import type {
  Grant,
  Grantee,
  GranteeCandidate,
  GranteeKind,
  PermissionOption,
  NamedPerson,
} from '@velmora/core/permission/permission-answer';
import type { CandidateStatus } from '@velmora/core/permission/permission-draft';
import {
  fieldListsOf,
  optionKeyOf,
  startingFieldRows,
  startingOptionRows,
  systemFieldPermissions,
  type FieldLists,
  type FieldPermissionEntry,
} from '@velmora/core/table-view/field-lists';
import type { ViewPermissionReads } from '@velmora/core/table-view/field-permissions';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  createGrantCandidatesStore,
  type GrantCandidatesState,
} from '../../../permission/grant-candidates-store';

/** The objects stay the same until the Grant Lists are read again, because a new list resets the selection in 權限管理. */
export interface FieldPermissionValues extends FieldLists {
  status: CandidateStatus;
  entries: readonly FieldPermissionEntry[];
  mayManage: boolean;
  permissionOptions: readonly PermissionOption[];
  /** The permissions that can be given for a field whose value comes from the site. */
  systemPermissions: readonly PermissionOption[];
  permissionsForOptions: readonly PermissionOption[];
  /** The Grant List of the view itself. */
  viewRows: readonly Grant[];
  /** The address for finding a person by email. */
  people: string;
  /** All types of grantees. They are read with the candidates, and until then no field can get a list of its own. */
  kinds: readonly GranteeKind[];
  candidateStatus: CandidateStatus;
  /** The types that can be added to the list of a field: people, roles and groups of people. */
  candidateKinds: readonly GranteeKind[];
  candidates: readonly GranteeCandidate[];
}

export interface FieldPermissionState extends FieldPermissionValues {
  /** Never rejects. Only the newest call counts. */
  load(address: string): Promise<void>;
  /** Tries again to read the field permissions or the candidates after a failure. */
  readAgain(): void;

  /** Gives a card its own list, instead of that of the view. */
  own(token: string): void;
  /** Lets a card use the list of the view again. */
  follow(token: string): void;
  add(token: string, grant: Grant): void;
  changePermissions(token: string, grantee: Grantee, permissions: readonly string[]): void;
  remove(token: string, grantee: Grantee): void;

  /** Gives an option its own list, instead of that of its field. `token` is that of the field. */
  ownOption(token: string, optionId: string): void;
  /** Lets an option use the list of its field again. */
  followOption(token: string, optionId: string): void;
  addOption(token: string, optionId: string, grant: Grant): void;
  removeOption(token: string, optionId: string, grantee: Grantee): void;

  findPerson(email: string): Promise<NamedPerson | null>;
}

export type FieldPermissionStore = StoreApi<FieldPermissionState>;

export type FieldPermissionStoreReads = Omit<ViewPermissionReads, 'readPermissions'>;

const NOTHING_READ: FieldPermissionValues = {
  status: 'idle',
  entries: [],
  ...fieldListsOf([]),
  mayManage: false,
  permissionOptions: [],
  systemPermissions: [],
  permissionsForOptions: [],
  viewRows: [],
  people: '',
  kinds: [],
  candidateStatus: 'idle',
  candidateKinds: [],
  candidates: [],
};

/** The tab 欄位權限 in the settings of a view. */
export function createFieldPermissionStore(reads: FieldPermissionStoreReads): FieldPermissionStore {
  const gate = createLatestGate();
  const offered = createGrantCandidatesStore(reads.readCandidates);
  /** Repeats the last read. */
  let readLast = async () => {};

  const store = createStore<FieldPermissionState>((set, get) => {
    type Change = (list: readonly Grant[]) => Grant[];

    /** Does nothing for a card that uses the list of the view. */
    const changeList = (token: string, change: Change) => {
      const { current } = get();
      const list = current[token];
      if (list) set({ current: { ...current, [token]: change(list) } });
    };
    const changeOptionList = (token: string, optionId: string, change: Change) => {
      const { optionCurrent } = get();
      const key = optionKeyOf(token, optionId);
      const list = optionCurrent[key];
      if (list) set({ optionCurrent: { ...optionCurrent, [key]: change(list) } });
    };
    const withMembership = (grant: Grant): Grant =>
      grant.kind === MEMBER_KIND
        ? {
            ...grant,
            member: get().candidates.some(({ kind, id }) => kind === MEMBER_KIND && id === grant.id),
          }
        : grant;

    return {
      ...NOTHING_READ,

      async load(address) {
        const isNewest = gate.begin();
        readLast = () => get().load(address);
        set({ status: 'loading' });
        const answer = await reads.readFieldPermissions(address).catch(() => null);
        if (!isNewest()) return;
        if (!answer) return set({ status: 'failed' });
        set({
          status: 'ready',
          entries: answer.entries,
          ...fieldListsOf(answer.entries),
          mayManage: answer.may_manage,
          permissionOptions: answer.words,
          systemPermissions: systemFieldPermissions(answer.words),
          permissionsForOptions: answer.option_words,
          viewRows: answer.view_rows,
          people: answer.people,
        });
        readLast = () => offered.getState().load(answer.candidates);
        if (answer.may_manage) await readLast();
      },
      readAgain: () => void readLast(),

      own(token) {
        const { current, saved, entries, viewRows, kinds, candidateStatus } = get();
        const entry = entries.find((each) => each.token === token);
        if (!entry || current[token] || candidateStatus !== 'ready') return;
        const list = saved[token] ?? startingFieldRows(entry, viewRows, kinds);
        set({ current: { ...current, [token]: list } });
      },
      follow: (token) => set(({ current }) => ({ current: { ...current, [token]: null } })),
      add: (token, grant) => changeList(token, (list) => withGrant(list, withMembership(grant))),
      changePermissions: (token, grantee, permissions) =>
        changeList(token, (list) => withPermissions(list, grantee, permissions)),
      remove: (token, grantee) => changeList(token, (list) => withoutGrant(list, grantee)),

      ownOption(token, optionId) {
        const { optionCurrent, optionSaved, current, viewRows, kinds, candidateStatus } = get();
        const key = optionKeyOf(token, optionId);
        if (optionCurrent[key] || candidateStatus !== 'ready') return;
        const list = optionSaved[key] ?? startingOptionRows(current[token] ?? null, viewRows, kinds);
        set({ optionCurrent: { ...optionCurrent, [key]: list } });
      },
      followOption: (token, optionId) =>
        set(({ optionCurrent }) => ({
          optionCurrent: { ...optionCurrent, [optionKeyOf(token, optionId)]: null },
        })),
      addOption: (token, optionId, grant) =>
        changeOptionList(token, optionId, (list) => withGrant(list, withMembership(grant))),
      removeOption: (token, optionId, grantee) =>
        changeOptionList(token, optionId, (list) => withoutGrant(list, grantee)),

      findPerson: (email) => reads.findPerson(get().people, email),
    };
  });

  offered.subscribe((state) => store.setState(peopleOffered(state)));
  return store;
}

function peopleOffered({ status, kinds, candidates }: GrantCandidatesState) {
  const candidateKinds = kinds.filter(namesPeople);
  return {
    kinds,
    candidateStatus: status,
    candidateKinds,
    candidates: candidates.filter(({ kind }) => candidateKinds.some(({ value }) => value === kind)),
  };
}
