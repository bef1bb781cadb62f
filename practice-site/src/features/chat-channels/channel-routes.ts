/*
 * Serves the settings of chat channels: the list, the places a channel can belong to, and
 * creating, reading, changing and deleting one. Each request for a single channel first passes the
 * ownership check and only then touches the row. Creating and updating share one function that
 * validates the input and merges it with what is stored, so both keep the same rules. A change of
 * name is carried on to the channel's chats, which hold a copy of it.
 */
import { CHANNEL_NAME_MAX_LENGTH, LINE_TYPE } from '@velmora/core/settings/chat-channels/channel-draft';
import {
  channelEndpoints,
  CHANNELS_ADDRESS,
  CHAT_CHANNEL_LIST_ADDRESS,
  type ChannelChangePayload,
} from '@velmora/core/settings/chat-channels/channel-requests';
import { invalid } from '../../kit/refusal';
import { route, serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { type Belonging } from '../../shared/permission/grantees';
import { placeOf, projectChoicesOf, requirePlace } from '../../shared/permission/places';
import { isProjectDeleted } from '../../shared/projects';
import {
  confirmedCall,
  DELETE_ACTION,
  EDIT_ACTION,
  type ListRowReply,
  serveList,
} from '../../shared/serve-list';
import { chatsOf, renameInChats } from './channel-chats';
import { channelRights, type ChatChannelRow, FACEBOOK_TYPE, SECRET_KEYS } from './channel-kind';
import { FACEBOOK_WEBHOOK, LINE_WEBHOOK } from './webhook-routes';

/**
 * The types that can be created. The list also takes its labels from here and shows the raw type
 * if none fits.
 */
const TYPES = [
  { value: LINE_TYPE, label: 'LINE 官方帳號' },
  { value: FACEBOOK_TYPE, label: 'Facebook 粉絲專頁' },
];

export const channelRoutes = [
  serveList(CHAT_CHANNEL_LIST_ADDRESS, {
    plan: {
      columns: [
        { key: 'name', label: '顯示名稱', sortable: true },
        { key: 'type', label: '頻道類型', sortable: true },
        { key: 'place', label: '地方', sortable: true },
        { key: 'state', label: '狀態' },
      ],
      search: { placeholder: '搜尋頻道' },
      empty_text: '還沒有聊天頻道。',
      row_actions: [
        EDIT_ACTION,
        { key: 'permissions', label: '權限', tone: 'plain', icon: 'lock' },
        DELETE_ACTION,
      ],
      title_key: 'name',
      default_order: 'name',
    },
    // A person sees only channels they own, and those of a deleted project are hidden.
    rows: (person, site) =>
      site.tables.chatChannels
        .where({ ownerId: person.id })
        .filter(({ projectId }) => !isProjectDeleted(site.tables, projectId))
        .map((row) => listRowOf(site, row)),
  }),

  serve(channelEndpoints.places, ({ person }, site) => ({
    data: projectChoicesOf(site, person.id).map((projectId) => ({
      project_id: projectId,
      name: placeOf(site, projectId).label,
      roles: rolesIn(site, projectId),
    })),
    channel_types: TYPES,
    webhooks: {
      [LINE_TYPE]: site.address + LINE_WEBHOOK,
      [FACEBOOK_TYPE]: site.address + FACEBOOK_WEBHOOK,
    },
  })),

  serve(channelEndpoints.create, ({ person, body }, site) => {
    // The type and the project are taken out of the body, so the rest is just what an update may
    // change too.
    const { type, project_id: projectId, ...given } = body;
    if (!TYPES.some(({ value }) => value === type)) throw invalid({ type: ['沒有這種頻道。'] });
    // Null means a private channel, which needs no right to a project.
    if (projectId !== null) requirePlace(site, person.id, projectId);
    const belonging = { ownerId: person.id, projectId };
    // Validation happens inside this expression, so a refused request adds no row.
    const made = { ...belonging, type, ...changed(site, { ...belonging, type }, given) };
    // The list of grants starts empty and needs the id that add gives the row.
    channelRights.lists.set(site, site.tables.chatChannels.add(made).id, []);
  }),

  serve(channelEndpoints.read, ({ person, params }, site) => {
    // Of the secrets, the reply tells only whether each is filled.
    const row = ownChannel(site, person.id, params.id);
    return {
      project_id: row.projectId,
      type: row.type,
      name: row.name,
      is_active: row.isActive,
      notification_role_ids: row.roleIds,
      page_id: row.pageId,
      verify_token: row.verifyToken,
      instagram_account_id: row.instagramAccountId,
      has_channel_token: !!row.secrets.channel_token,
      has_channel_secret: !!row.secrets.channel_secret,
      has_app_secret: !!row.secrets.app_secret,
    };
  }),

  serve(channelEndpoints.update, ({ person, params, body }, site) => {
    const row = ownChannel(site, person.id, params.id);
    const saved = site.tables.chatChannels.put({ ...row, ...changed(site, row, body) });
    // Compares the saved name, which is trimmed, so added spaces alone do not touch the chats.
    if (saved.name !== row.name) renameInChats(site, saved);
  }),

  route('DELETE', `${CHANNELS_ADDRESS}/:id`, ({ person, params }, site) => {
    // Only the channel and its grants are removed. Its chats stay, as the confirmation in the list
    // promises.
    const { id } = ownChannel(site, person.id, params.id);
    site.tables.chatChannels.remove(id);
    channelRights.lists.remove(site, id);
  }),
];

/**
 * Returns the channel after checking that the person owns it. The check has to come first, because
 * the lookup below assumes that the row exists.
 */
function ownChannel(site: Site, personId: string, id: string): ChatChannelRow {
  channelRights.require(site, personId, id, 'own');
  return site.tables.chatChannels.get(id)!;
}

/**
 * A private channel has no roles, so any role id sent for one is refused below.
 */
const rolesIn = ({ tables }: Site, projectId: string | null) =>
  projectId === null
    ? []
    : tables.projectRoles.where({ projectId }).map(({ id, name }) => ({ value: id, label: name }));

/** Returns the columns that a save changes. Secrets that the request does not contain stay as they are. */
function changed(
  site: Site,
  channel: Belonging & Pick<ChatChannelRow, 'type'> & Partial<ChatChannelRow>,
  given: ChannelChangePayload,
): Pick<ChatChannelRow, 'name' | 'isActive' | 'roleIds' | 'secrets'> & Partial<ChatChannelRow> {
  // A missing name keeps the stored one, while a name of spaces trims to nothing and is refused.
  const name = (given.name ?? channel.name ?? '').trim();
  const { notification_role_ids: roleIds = channel.roleIds ?? [] } = given;
  const offered = rolesIn(site, channel.projectId);
  // Errors are gathered before anything is thrown, so a bad name and a bad role are reported
  // together. The two name errors cannot meet, as an empty name is never too long. Roles kept from
  // the row are checked as well.
  const errors = {
    ...(name === '' && { name: ['請填顯示名稱。'] }),
    ...(name.length > CHANNEL_NAME_MAX_LENGTH && {
      name: [`顯示名稱最多 ${CHANNEL_NAME_MAX_LENGTH} 個字。`],
    }),
    ...(!roleIds.every((id) => offered.some(({ value }) => value === id)) && {
      notification_role_ids: ['這個地方沒有選中的角色。'],
    }),
  };
  if (Object.keys(errors).length > 0) throw invalid(errors);

  // An empty secret counts as not sent, so a form can leave the field blank. With a stored token
  // and secret, sending only a new token replaces the token and keeps the secret.
  const sent = SECRET_KEYS.filter((key) => given[key]).map((key) => [key, given[key]]);
  // The page fields are left out for LINE channels. For the others, a null Instagram account
  // clears the stored one and a missing one keeps it, whereas a null page id or verify token keeps
  // what is stored.
  return {
    name,
    isActive: given.is_active ?? channel.isActive ?? true,
    roleIds,
    secrets: { ...channel.secrets, ...Object.fromEntries(sent) },
    ...(channel.type !== LINE_TYPE && {
      pageId: given.page_id ?? channel.pageId ?? '',
      verifyToken: given.verify_token ?? channel.verifyToken ?? '',
      instagramAccountId:
        given.instagram_account_id === undefined
          ? (channel.instagramAccountId ?? '')
          : (given.instagram_account_id ?? ''),
    }),
  };
}

/**
 * Builds a row of the list with its calls. Editing and deleting use the same address, while
 * permissions have their own, which also gets the number of customer chats affected.
 */
function listRowOf(site: Site, row: ChatChannelRow): ListRowReply {
  const url = `${site.address}${CHANNELS_ADDRESS}/${encodeURIComponent(row.id)}`;
  const { name } = row;
  return {
    id: row.id,
    name,
    type: TYPES.find(({ value }) => value === row.type)?.label ?? row.type,
    place: placeOf(site, row.projectId).label,
    state: row.isActive ? '啟用' : '停用',
    _calls: [
      { key: 'edit', url },
      {
        key: 'permissions',
        url: channelRights.addressFor(site, row.ownerId, row.id),
        values: { name, customer_chats: chatsOf(site, row).length },
      },
      confirmedCall(
        DELETE_ACTION,
        url,
        `要刪除聊天頻道「${name}」嗎？`,
        '客戶對話會留下，但不會再收到新訊息。',
      ),
    ],
  };
}
