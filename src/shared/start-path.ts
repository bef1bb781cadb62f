/** Where every window begins, and begins anew once the person signed in has changed. */
export const START_PATH = '/ai-agent';
