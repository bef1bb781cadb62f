/*
 * Serves the list of credentials that a person owns privately or shares through a project. The
 * plan fixes the columns and the four row actions; for each row, listRowOf fills the columns and
 * callsOf decides which actions get a call, and to which address. Being listed and being editable
 * are separate questions: rows are chosen by owner or project membership, and only someone with
 * the edit right gets calls.
 */
import { CREDENTIAL_LIST_ADDRESS } from '@velmora/core/credentials/credential-requests';
import { CREDENTIAL_EDIT_ACT, CREDENTIAL_RECONNECT_ACT } from '@velmora/core/credentials/credential-row-acts';
import type { Site } from '../../kit/site';
import { placeOf } from '../../shared/permission/places';
import { isProjectMember } from '../../shared/projects';
import { confirmedCall, DELETE_ACTION, type ListRowReply, serveList } from '../../shared/serve-list';
import { connectAddress } from './connect-page';
import {
  credentialRights,
  FACEBOOK_PAGE,
  GITHUB_ACCOUNT,
  GOOGLE_ACCOUNT,
  type CredentialRow,
} from './credential-kind';
import { typedKindOf } from './typed-kinds';

/**
 * Labels for the kinds that nobody types, so typed-kinds has no entry for them.
 */
const CONNECTED_KINDS: Record<string, string> = {
  [GITHUB_ACCOUNT]: 'GitHub 帳號',
  [GOOGLE_ACCOUNT]: 'Google 帳號',
  [FACEBOOK_PAGE]: 'Facebook 粉專',
};

/**
 * The plan and callsOf share this object, so the declared action and the call of a row have the
 * same key.
 */
const STOP_ACTION = { key: 'stop', label: '停用', tone: 'warning', icon: 'power' } as const;

const STATUS_WORDS = { connected: '已連結', reconnect_needed: '需要重新連結', stopped: '已停用' };

/** The person's own credentials and those of all their projects, no matter who may use them. */
export const credentialList = serveList(CREDENTIAL_LIST_ADDRESS, {
  plan: {
    columns: [
      { key: 'name', label: '名稱', sortable: true },
      { key: 'kind', label: '種類', sortable: true },
      { key: 'place', label: '位置', sortable: true },
      { key: 'owner', label: '擁有者' },
      { key: 'status', label: '狀態' },
      { key: 'updated_at', label: '更新時間', type: 'datetime', sortable: true },
    ],
    search: { placeholder: '搜尋憑證' },
    empty_text: '還沒有憑證。',
    row_actions: [
      { key: CREDENTIAL_RECONNECT_ACT, label: '重新連結', tone: 'plain', icon: 'reconnect' },
      { key: CREDENTIAL_EDIT_ACT, label: '編輯', tone: 'plain', icon: 'pencil' },
      STOP_ACTION,
      DELETE_ACTION,
    ],
    title_key: 'name',
    default_order: 'name',
  },
  // A row without a project is shown to its owner alone. A row in a project is shown to its
  // members, and its owner gets no exception after leaving.
  rows: (person, site) =>
    site.tables.credentials
      .all()
      .filter(({ ownerId, projectId }) =>
        projectId === null ? ownerId === person.id : isProjectMember(site.tables, person.id, projectId),
      )
      .map((row) => listRowOf(site, person.id, row)),
});

/**
 * Typed kinds are tried first, so "mail" gives 電子郵件 and "github" gives GitHub 帳號. An unknown type
 * is shown as it is stored.
 */
const kindLabelOf = (type: string) => typedKindOf(type)?.label ?? CONNECTED_KINDS[type] ?? type;

function listRowOf(site: Site, personId: string, row: CredentialRow): ListRowReply {
  const { id, name, type, projectId, ownerId, status } = row;
  return {
    id,
    name,
    kind: kindLabelOf(type),
    place: placeOf(site, projectId).label,
    owner: site.tables.people.get(ownerId)?.name ?? null,
    status: status ? STATUS_WORDS[status] : null,
    updated_at: row.updatedAt ?? null,
    _calls: credentialRights.may(site, personId, id, 'edit') ? callsOf(site, personId, row) : [],
  };
}

/**
 * Expects that the caller has checked the edit right, as listRowOf does.
 */
function callsOf(site: Site, personId: string, row: CredentialRow): ListRowReply['_calls'] {
  const { id, name, type, ownerId, status } = row;
  const url = `${site.address}/credential/api/credentials/${encodeURIComponent(id)}`;
  const permissions = credentialRights.addressFor(site, personId, id);
  const isAccount = type === GITHUB_ACCOUNT || type === GOOGLE_ACCOUNT;
  // A typed kind is neither an account nor a page. Spreading false adds no keys, so its edit call
  // carries just the name, type and permissions.
  const isPage = type === FACEBOOK_PAGE;
  // Only the owner of an account gets an address here. Without one, the reconnect action is left
  // out and the edit values hold null.
  const reconnect = isAccount && ownerId === personId ? connectAddress({ reconnect: id }) : null;

  return [
    ...(reconnect ? [{ key: CREDENTIAL_RECONNECT_ACT, url: reconnect }] : []),
    {
      key: CREDENTIAL_EDIT_ACT,
      url,
      values: {
        name,
        type,
        permissions,
        ...(isPage && { brand: row.brand ?? null }),
        ...(isAccount && {
          kind_label: kindLabelOf(type),
          services: type === GOOGLE_ACCOUNT ? 'drive,calendar' : null,
          reconnect,
          drive_picker:
            type === GOOGLE_ACCOUNT && ownerId === personId
              ? `/settings/credentials/google/${id}/drive-picker`
              : null,
        }),
      },
    },
    ...(isPage && status !== 'stopped'
      ? [
          confirmedCall(
            STOP_ACTION,
            `${url}/stop`,
            `要停用「${name}」嗎？`,
            '工作流和 AI Agent 會不能再用它。再連結一次就會重新啟用。',
            'POST',
          ),
        ]
      : []),
    confirmedCall(
      DELETE_ACTION,
      url,
      `要刪除憑證「${name}」嗎？`,
      '用到它的工作流下次執行會失敗，AI Agent 也不能再用它。',
    ),
  ];
}
