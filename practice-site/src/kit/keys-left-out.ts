/**
 * The keys that the real site does not always send, even if it knows the value: below each path, by their name or by the
 * end of their path in the response.
 */
const LEFT_OUT: Readonly<Record<string, string>> = {
  '/ai-agent/api/': `setup_run.conversation read_at entries.size allow_recordings template_numbers
    template_source.good_rating_count template_source.bad_rating_count template_source.good_rating_rate owner_code
    adoption_count template_updated_on`,
  '/ai-agent/api/shared-': 'good_rating_count bad_rating_count good_rating_rate',
  '/api/client-config': `allThinkingLevels workKinds currentUserAvatarUrl cloudEnvironments`,
  '/api/message/': `thumb_url asset_id participant.avatarUrl last_read_at external_platform external_channel_id project_id is_group
    last_customer_message_at last_message_sender_type last_message_sender_id latest_message.thread
    latest_message.sender lines.usage ai_usage api_usage`,
  '/api/message/conversations': `custom_agent_id title last_message_at last_message_preview
    data.parent_id data.sender_type data.sender_id thread.replies_count sender.id`,
  '/api/message/messages/': 'data.sender',
  '/custom-data/api/': `template_numbers good_rating_count bad_rating_count good_rating_rate owner_code
    adoption_count template_updated_on line_count my_role is_shared groups.statistics`,
  '/custom-data/api/rows/:id/updates': 'last_id',
  '/custom-data/api/tables/:id/transfer': 'count import_max_kb',
  '/document/api/': 'updated_at size mime',
  '/media-editor/api/assets': 'data.size',
  '/media-editor/api/themes/options': 'credential_kind',
  '/media-editor/api/videos/': 'clips.thumbnail_url clips.asset_id',
  '/settings/api/account-deletion': 'app_store_renews',
  '/settings/api/memory': 'created_at updated_at',
  '/workflow/api/': 'is_owner meta subtasks.model subtasks.thinking_level subtasks.seconds',
  '/workspace/api/start-up': `avatarUrl isImpersonating levelLabel levelIsPaid pictureAddresses`,
  '/api/work-folder/': 'report_again_in',
};

const RULES = Object.entries(LEFT_OUT).map(([path, names]) => ({ path, ends: names.split(/\s+/) }));

/**
 * Whether the real site may leave out a key of a response. `keys` are the names from the top of the response down to
 * it.
 */
export function isLeftOut(path: string, keys: readonly string[]): boolean {
  const place = `.${keys.join('.')}`;
  return RULES.some(
    (rule) => path.startsWith(rule.path) && rule.ends.some((end) => place.endsWith(`.${end}`)),
  );
}
