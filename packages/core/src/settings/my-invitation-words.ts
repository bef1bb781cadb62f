/*
 * Holds the texts for invitations that the person has received.
 */
import type { MyInvitation } from './my-invitation-requests';

export const MY_INVITATIONS_TITLE = '有專案邀請你加入';
export const ACCEPT_INVITATION_LABEL = '加入';
export const IGNORE_INVITATION_LABEL = '忽略';
export const IGNORE_INVITATION_TITLE = '忽略邀請';
export const ACCEPT_INVITATION_FAILED = '加入專案失敗';
export const IGNORE_INVITATION_FAILED = '忽略邀請失敗';

/**
 * Without an inviter's name, null or empty, the sentence starts at 邀請你加入, so "null" never appears
 * in it.
 */
export const myInvitationLine = ({ project, invited_by_name: inviter }: MyInvitation): string =>
  inviter ? `${inviter}邀請你加入「${project.name}」` : `邀請你加入「${project.name}」`;

export const ignoreInvitationQuestion = ({ project }: MyInvitation): string =>
  `確定要忽略加入「${project.name}」的邀請嗎？`;
