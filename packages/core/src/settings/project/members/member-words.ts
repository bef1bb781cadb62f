/*
 * Holds the Chinese texts of the member list; the words for a removal depend on the row, since a
 * person's own row is about leaving and needs no name.
 */
import type { ProjectMember } from './member-requests';

export const MEMBERS_READ_FAILED = '載入成員失敗';
export const MEMBER_COLUMN_WORDS = { name: '名稱', email: 'Email', roles: '角色' };
export const MEMBER_ROLES_FAILED = '變更角色失敗';
export const MEMBER_REMOVE_FAILED = '移除失敗';

export const memberRemovalWords = ({ is_self: isSelf, name }: ProjectMember) =>
  isSelf
    ? { label: '離開', title: '離開專案', question: '確定要離開這個專案嗎？' }
    : { label: '移除', title: '移除成員', question: `確定要移除 ${name} 嗎？` };

export const ownRoleRemovalQuestion = (role: string) =>
  `要拿掉你自己的「${role}」角色嗎？你可能無法自己加回來。`;
