/** The site's list of the projects that the person is in. */
export const PROJECT_LIST_ADDRESS = '/settings/api/projects';
