// For the bridge scripts, which may import nothing outside this folder.
export { isRecord } from '@velmora/core/value/is-record';
