import { changesOverNewest } from '../../form/changes-over-newest';
import { mergedList } from '../../form/merged-list';
import { withKnown } from '../../form/with-known';
import type {
  ChannelChangePayload,
  ChannelOption,
  ChannelPlace,
  ChatChannelRecord,
  NewChannelPayload,
} from './channel-requests';

/** All other types are pages of Meta. */
export const LINE_TYPE = 'line';
export const CHANNEL_NAME_MAX_LENGTH = 100;

/**
 * Has the fields of both platforms, so that switching the type loses nothing. Only those of the chosen type are shown
 * and sent, because a token for LINE must never be sent to Facebook.
 */
export interface ChannelDraft {
  /** Null for 私人. */
  projectId: string | null;
  type: string;
  name: string;
  isActive: boolean;
  roleIds: string[];

  lineToken: string;
  channelSecret: string;

  pageId: string;
  instagramAccountId: string;
  pageToken: string;
  appSecret: string;
  verifyToken: string;
}

/** Stored secrets are never shown, so their fields are empty at first. If they stay empty, the secrets are kept. */
export function channelDraftOf(
  channel: ChatChannelRecord | null,
  typeOptions: readonly ChannelOption[],
  places: readonly ChannelPlace[] = [],
): ChannelDraft {
  return {
    projectId: channel ? channel.project_id : (places[0]?.project_id ?? null),
    type: channel?.type || (typeOptions[0]?.value ?? LINE_TYPE),
    name: channel?.name ?? '',
    isActive: channel?.is_active ?? true,
    roleIds: [...(channel?.notification_role_ids ?? [])],
    lineToken: '',
    channelSecret: '',
    pageId: channel?.page_id ?? '',
    instagramAccountId: channel?.instagram_account_id ?? '',
    pageToken: '',
    appSecret: '',
    verifyToken: channel?.verify_token ?? '',
  };
}

export const canSaveChannel = ({ name }: Pick<ChannelDraft, 'name'>) => name.trim() !== '';

/** Leaves out an empty secret. A typed one is sent without trimming. */
const typedSecret = <Key extends string>(key: Key, value: string) =>
  (value === '' ? {} : { [key]: value }) as Partial<Record<Key, string>>;

export const newChannelPayloadOf = (draft: ChannelDraft): NewChannelPayload => ({
  type: draft.type,
  project_id: draft.projectId,
  ...fieldsOf(draft),
});

/**
 * `opened` is the draft with which the form was opened. What was not changed since is sent as the site has it now, which
 * `read` returns.
 */
export const channelChangePayloadOf = (
  draft: ChannelDraft,
  opened: ChannelDraft,
  read: () => Promise<ChatChannelRecord>,
) =>
  changesOverNewest<ChannelChangePayload, ChannelChangePayload>({
    before: fieldsOf(opened),
    changed: fieldsOf(draft),
    read: async () =>
      fieldsOf(channelDraftOf(withKnown<ChatChannelRecord>(await read(), fieldsOf(opened)), [])),
    merges: {
      notification_role_ids: ({ before = [], changed = [], newest = [] }) =>
        mergedList({ before, changed, newest }, String),
    },
    bodyOf: (changes, newest) => ({ ...newest, ...changes }),
  });

const fieldsOf = (draft: ChannelDraft) => ({
  name: draft.name.trim(),
  is_active: draft.isActive,
  ...(draft.projectId !== null && { notification_role_ids: draft.roleIds }),
  ...(draft.type === LINE_TYPE ? lineFieldsOf(draft) : metaFieldsOf(draft)),
});

const lineFieldsOf = (draft: ChannelDraft) => ({
  ...typedSecret('channel_token', draft.lineToken),
  ...typedSecret('channel_secret', draft.channelSecret),
});

const metaFieldsOf = (draft: ChannelDraft) => ({
  page_id: draft.pageId.trim(),
  verify_token: draft.verifyToken.trim(),
  instagram_account_id: draft.instagramAccountId.trim() || null,
  ...typedSecret('channel_token', draft.pageToken),
  ...typedSecret('app_secret', draft.appSecret),
});
