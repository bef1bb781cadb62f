/** The path at which a window opens if it is not opened for a link, and to which it returns at a sign-in or sign-out. */
export const START_PATH = '/ai-agent';
