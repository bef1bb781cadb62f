/** What runs outside the pages. Each is built into one CommonJS file, `dist/main/NAME.cjs`. */
export const PROGRAMS = {
  'electron-main': 'src/main/electron-main.ts',
  'search-worker': 'src/main/work-folder/search/search-worker.ts',
  index: 'src/preload/index.ts',
  recorder: 'src/preload/recorder.ts',
  'recording-bar': 'src/preload/recording-bar.ts',
  'chromium-main': 'src/main/chromium-main.ts',
  'stand-in': 'src/preload/stand-in.ts',
  'practice-site': 'practice-site/src/main.ts',
};

/** These only serve development, and people are not given them. */
const FOR_DEVELOPERS = ['chromium-main', 'stand-in', 'practice-site'];

export const PROGRAMS_FOR_PEOPLE = Object.keys(PROGRAMS).filter((name) => !FOR_DEVELOPERS.includes(name));
