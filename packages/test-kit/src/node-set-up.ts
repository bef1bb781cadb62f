import { firstPause } from '@velmora/core/http/retry-pauses';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { beforeEach } from 'vitest';

// So a test of a lost connection takes a moment, not half a minute.
firstPause.ms = 2;

// The tests share their process, so work that an earlier test left unsaved would keep the page from closing.
beforeEach(() => pageUnsavedWork.forgetUnsent());
