/** The address of the list of projects of which the person is a member. */
export const PROJECT_LIST_ADDRESS = '/settings/api/projects';
