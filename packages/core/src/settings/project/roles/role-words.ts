export const ROLES_LOAD_FAILED = '載入角色失敗';
export const ROLES_TAB_LEAD = '角色決定成員在這個專案裡可以做什麼。擁有者角色是內建的，不能改也不能刪。';
// oxlint-disable-next-line velmora/none-words-need-read -- only shown for a role that was read
export const ROLE_UNNAMED = '（還沒有名字）';
export const ROLE_SAVE_FAILED = '儲存角色失敗';
export const ROLE_DELETE_COST_FAILED = '讀取刪除影響失敗';
export const ROLE_DELETE_FAILED = '刪除角色失敗';
export const ROLE_DELETE_CONFIRM_LABEL = '確定刪除';
export const ROLE_DELETE_COST_LOADING = '正在看看會影響什麼…';
