/** The site's list of the websites that the person's agents open without asking first. */
export const SITE_ALLOWANCE_LIST_ADDRESS = '/settings/api/site-allowances';
