/** One line that tells a person that this Node.js is too old, or null when it will do. */
export function nodeVersionProblem(version = process.versions.node) {
  const [major, minor] = version.split('.').map(Number);
  const isEnough = (major === 20 && minor >= 19) || (major === 22 && minor >= 12) || major > 22;
  return isEnough ? null : `Velmora needs Node.js 20.19, or 22.12 or newer; this is ${version}.`;
}
