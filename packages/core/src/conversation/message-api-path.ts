/** Everything that the site answers about conversations stands below it. */
export const MESSAGE_API_PATH = '/api/message';
