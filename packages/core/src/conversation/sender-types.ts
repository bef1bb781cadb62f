/** A person, as a participant, a sender and a user of a reaction. */
export const USER_PARTICIPANT_TYPE = 'App\\User\\User';

/** A workflow, as a sender and as a member of a group. */
export const WORKFLOW_SENDER_TYPE = 'workflow';

export const AI_SENDER_TYPE = 'ai';

export const EXTERNAL_PLATFORMS = ['line', 'facebook', 'instagram'] as const;
export type ExternalPlatform = (typeof EXTERNAL_PLATFORMS)[number];

/** A customer's message has the platform that it came from as its sender type. */
export const PLATFORM_SENDER_TYPES: readonly string[] = EXTERNAL_PLATFORMS;

export type SenderKind = 'ai' | 'member' | 'workflow' | 'platform' | 'system';

/** The one place that maps a sender type to its kind. */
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
