/** Ends a login that an administrator borrowed. */
export const LEAVE_IMPERSONATION = '結束模擬';
/** The site's page that does so. */
export const LEAVE_IMPERSONATION_PATH = '/filament-impersonate/leave';
