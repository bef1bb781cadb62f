// Exported again for the bridge scripts, which may only import from this folder.
export { isRecord } from '@velmora/core/value/is-record';
