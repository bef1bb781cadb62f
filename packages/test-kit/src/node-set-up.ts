import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { beforeEach } from 'vitest';

// The tests share their process, so work that an earlier test left unsaved would keep the page from closing.
beforeEach(() => pageUnsavedWork.forgetUnsent());
