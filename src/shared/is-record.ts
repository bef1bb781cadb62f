// For the bridge scripts, which may import nothing outside this folder.
export { isRecord } from '@velmora/core/is-record';
