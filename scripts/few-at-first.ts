import { existsSync } from 'node:fs';
import { setTimeout } from 'node:timers/promises';

/** How many workers start while the machine is busy with other steps of `npm test`. */
const AT_FIRST = 2;

// `npm test` removes this folder when the other steps have ended. Tests that are run by hand never wait.
const { VELMORA_TESTS_BUSY: busyFolder, VITEST_POOL_ID: worker } = process.env;
while (busyFolder && Number(worker) > AT_FIRST && existsSync(busyFolder)) await setTimeout(500);
