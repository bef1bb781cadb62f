/*
 * Renders the platform-specific inputs of a chat channel form, one group for LINE and one for
 * Meta. Both groups hold no state: each value comes from the draft, and each edit goes back
 * through onChange as a change with a single property. The channel record serves only to choose
 * the placeholders of the secret fields, through its has_ flags, and puts no value into an input.
 */
import type { ChannelDraft } from '@velmora/core/settings/chat-channels/channel-draft';
import type { ChatChannelRecord } from '@velmora/core/settings/chat-channels/channel-requests';
import {
  channelSecretPlaceholder,
  LINE_SECRET_LABEL,
  LINE_SECRET_NOTE,
  LINE_TOKEN_LABEL,
  LINE_TOKEN_NOTE,
  META_APP_SECRET_LABEL,
  META_INSTAGRAM_ID_LABEL,
  META_INSTAGRAM_ID_NOTE,
  META_PAGE_ID_LABEL,
  META_TOKEN_LABEL,
  META_VERIFY_TOKEN_LABEL,
  META_VERIFY_TOKEN_NOTE,
} from '@velmora/core/settings/chat-channels/channel-words';
import { ChannelTextField } from './channel-text-field';

export interface PlatformFieldsProps {
  /**
   * What the person has typed so far. The inputs show exactly this, so an edit becomes visible
   * only after the parent passes a new draft.
   */
  draft: ChannelDraft;
  /** Says which secrets are stored. Null for a new channel. */
  channel: ChatChannelRecord | null;
  /**
   * The change holds only the edited property, for example { pageId: "12" }. The receiver has to
   * merge it into the draft, since replacing the draft with it would lose the other fields.
   */
  onChange(change: Partial<ChannelDraft>): void;
}

/**
 * For a new channel, channel is null, so the optional access gives undefined and the double
 * negation turns it into false: the placeholder then stands for a secret that is not stored.
 */
export function LineFields({ draft, channel, onChange }: PlatformFieldsProps) {
  return (
    <>
      <ChannelTextField
        isSecret
        label={LINE_TOKEN_LABEL}
        note={LINE_TOKEN_NOTE}
        placeholder={channelSecretPlaceholder(!!channel?.has_channel_token)}
        value={draft.lineToken}
        onChange={(lineToken) => onChange({ lineToken })}
      />
      <ChannelTextField
        isSecret
        label={LINE_SECRET_LABEL}
        note={LINE_SECRET_NOTE}
        placeholder={channelSecretPlaceholder(!!channel?.has_channel_secret)}
        value={draft.channelSecret}
        onChange={(channelSecret) => onChange({ channelSecret })}
      />
    </>
  );
}

/**
 * The page token reads the same has_channel_token flag as the LINE token, while the app secret has
 * its own flag, has_app_secret. The two ids and the verify token are not marked as secret, so they
 * get no such placeholder.
 */
export function MetaFields({ draft, channel, onChange }: PlatformFieldsProps) {
  return (
    <>
      <div className="grid grid-cols-1 gap-4 sm:grid-cols-2">
        <ChannelTextField
          label={META_PAGE_ID_LABEL}
          value={draft.pageId}
          onChange={(pageId) => onChange({ pageId })}
        />
        <ChannelTextField
          label={META_INSTAGRAM_ID_LABEL}
          note={META_INSTAGRAM_ID_NOTE}
          value={draft.instagramAccountId}
          onChange={(instagramAccountId) => onChange({ instagramAccountId })}
        />
        <ChannelTextField
          isSecret
          label={META_TOKEN_LABEL}
          placeholder={channelSecretPlaceholder(!!channel?.has_channel_token)}
          value={draft.pageToken}
          onChange={(pageToken) => onChange({ pageToken })}
        />
        <ChannelTextField
          isSecret
          label={META_APP_SECRET_LABEL}
          placeholder={channelSecretPlaceholder(!!channel?.has_app_secret)}
          value={draft.appSecret}
          onChange={(appSecret) => onChange({ appSecret })}
        />
      </div>
      <ChannelTextField
        label={META_VERIFY_TOKEN_LABEL}
        note={META_VERIFY_TOKEN_NOTE}
        value={draft.verifyToken}
        onChange={(verifyToken) => onChange({ verifyToken })}
      />
    </>
  );
}
