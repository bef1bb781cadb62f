const NEEDS = {
  build: {
    words: 'The build needs Node.js 20.19, or 22.12 or newer',
    isMet: (major, minor) => (major === 20 && minor >= 19) || isFrom22_12(major, minor),
  },
  electron: { words: 'Fetching Electron needs Node.js 22.12 or newer', isMet: isFrom22_12 },
};

/** One line that tells a person why this Node.js is too old for `need`, or null when it will do. */
export function nodeVersionProblem(need, version = process.versions.node) {
  const [major, minor] = version.split('.').map(Number);
  const { words, isMet } = NEEDS[need];
  return isMet(major, minor) ? null : `${words}; this is ${version}.`;
}

function isFrom22_12(major, minor) {
  return major > 22 || (major === 22 && minor >= 12);
}
