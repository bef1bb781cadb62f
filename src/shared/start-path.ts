/** The path that every window opens first, and again after another person has signed in. */
export const START_PATH = '/ai-agent';
