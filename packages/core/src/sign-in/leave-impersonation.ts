/** The label for ending a session in which an administrator acts as another user. */
export const LEAVE_IMPERSONATION = '結束模擬';
/** The page of the site that ends it. */
export const LEAVE_IMPERSONATION_PATH = '/filament-impersonate/leave';
