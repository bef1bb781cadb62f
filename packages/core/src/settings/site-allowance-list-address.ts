/** The address of the list of websites that the agents may open without asking. */
export const SITE_ALLOWANCE_LIST_ADDRESS = '/settings/api/site-allowances';
