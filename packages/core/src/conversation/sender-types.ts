import type { Conversation } from './conversation';

/** The type of a person, as a participant, as a sender and as a user of a reaction. */
export const USER_PARTICIPANT_TYPE = 'App\\User\\User';

export const AI_SENDER_TYPE = 'ai';

export const EXTERNAL_PLATFORMS = ['line', 'facebook', 'instagram'] as const;
export type ExternalPlatform = (typeof EXTERNAL_PLATFORMS)[number];

export type SenderKind = 'ai' | 'member' | 'workflow' | 'platform' | 'system';

/**
 * The site chooses the types of workflows and customers. So this only begins with likely ones, and the others are
 * learned.
 */
const kinds = new Map<string, SenderKind>([
  [AI_SENDER_TYPE, 'ai'],
  [USER_PARTICIPANT_TYPE, 'member'],
  ['workflow', 'workflow'],
  ['system', 'system'],
  ...EXTERNAL_PLATFORMS.map((platform) => [platform, 'platform'] as const),
]);

/** Maps a sender type to its kind. Use this everywhere instead of comparing types. */
export function senderKindOf({ sender_type: type }: { sender_type?: string | null }): SenderKind {
  return type ? (kinds.get(type) ?? 'system') : 'ai';
}

/** All known types of senders who are no customers. */
export const otherSenderTypes = (): string[] =>
  [...kinds].flatMap(([type, kind]) => (kind === 'platform' ? [] : type));

/** The members of an internal chat are people and workflows. */
export function learnWorkflowTypes({
  type,
  participants,
}: Pick<Conversation, 'type' | 'participants'>): void {
  if (type === 'internal')
    for (const { participant_type } of participants) learn(participant_type, 'workflow');
}

export const learnCustomerType = (type: string | null): void => learn(type, 'platform');

function learn(type: string | null, kind: SenderKind): void {
  if (type && !kinds.has(type)) kinds.set(type, kind);
}

export function isFromAI(message: { sender_type?: string | null }): boolean {
  return senderKindOf(message) === 'ai';
}

export function isSystemSender(message: { sender_type?: string | null }): boolean {
  return senderKindOf(message) === 'system';
}
