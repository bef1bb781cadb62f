/*
 * Holds the texts for a project's open invitations, the invite form and the join requests. The two
 * column records name the table headings by field, and the functions put an email address into a
 * sentence.
 */
import { noneWords } from '../../../async/read';

/**
 * The keys are camelCase names for the columns, not the site's field names: invitedBy stands for
 * invited_by_name and createdAt for created_at.
 */
export const INVITATION_COLUMN_WORDS = { email: 'Email', invitedBy: '邀請人', createdAt: '邀請時間' };
export const INVITATIONS_EMPTY = noneWords('目前沒有邀請中的成員');
export const INVITATIONS_LOAD_FAILED = '載入邀請失敗';
export const CANCEL_INVITATION_LABEL = '取消';
export const CANCEL_INVITATION_TITLE = '取消邀請';
export const CANCEL_INVITATION_FAILED = '取消失敗';
export const cancelInvitationQuestion = (email: string) => `確定要取消寄給 ${email} 的邀請嗎？`;

export const INVITE_MEMBER_LABEL = '邀請成員';
export const INVITE_LEAD = '輸入 Email，我們會寄一封邀請信；對方點連結就能註冊並加入專案。';
export const INVITE_EMAIL_PLACEHOLDER = '對方的 Email';
export const INVITE_SEND_LABEL = '寄出邀請';
export const INVITE_SENDING_LABEL = '寄送中…';
export const INVITE_CLOSE_LABEL = '關閉';
export const INVITE_FAILED = '邀請失敗';
export const INVITE_EMAIL_WRONG = '這不是完整的 Email，請再看一次。';
/**
 * Says that the email has been sent, so it belongs after a successful invitation, while
 * INVITE_SENDING_LABEL covers the wait.
 */
export const inviteSentNote = (address: string) => `已寄出邀請到 ${address}`;

export const JOIN_REQUEST_COLUMN_WORDS = { name: '名稱', email: 'Email', createdAt: '申請時間' };
export const JOIN_REQUESTS_EMPTY = noneWords('目前沒有加入申請');
export const JOIN_REQUESTS_LOAD_FAILED = '載入申請失敗';
export const APPROVE_REQUEST_LABEL = '同意';
export const APPROVE_REQUEST_FAILED = '同意失敗';
export const REJECT_REQUEST_LABEL = '拒絕';
export const REJECT_REQUEST_TITLE = '拒絕申請';
export const REJECT_REQUEST_QUESTION = '確定要拒絕這個申請嗎？';
export const REJECT_REQUEST_FAILED = '拒絕失敗';
