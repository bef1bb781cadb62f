/** The type of a person, as a participant, as a sender and as a user of a reaction. */
export const USER_PARTICIPANT_TYPE = 'App\\User\\User';

/** The type of a workflow, as a sender and as a member of a group. */
export const WORKFLOW_SENDER_TYPE = 'workflow';

export const AI_SENDER_TYPE = 'ai';

export const EXTERNAL_PLATFORMS = ['line', 'facebook', 'instagram'] as const;
export type ExternalPlatform = (typeof EXTERNAL_PLATFORMS)[number];

/** The sender type of a customer's message is the platform that it came from. */
export const PLATFORM_SENDER_TYPES: readonly string[] = EXTERNAL_PLATFORMS;

export type SenderKind = 'ai' | 'member' | 'workflow' | 'platform' | 'system';

/** Maps a sender type to its kind. Use this everywhere instead of comparing types. */
export function senderKindOf({ sender_type: type }: { sender_type?: string | null }): SenderKind {
  if (!type || type === AI_SENDER_TYPE) return 'ai';
  if (type === USER_PARTICIPANT_TYPE) return 'member';
  if (type === WORKFLOW_SENDER_TYPE) return 'workflow';
  return PLATFORM_SENDER_TYPES.includes(type) ? 'platform' : 'system';
}

export function isFromAI(message: { sender_type?: string | null }): boolean {
  return senderKindOf(message) === 'ai';
}

export function isSystemSender(message: { sender_type?: string | null }): boolean {
  return senderKindOf(message) === 'system';
}
