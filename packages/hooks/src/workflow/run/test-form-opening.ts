import { call } from '@velmora/core/http/endpoint';
import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Clipboard, LinkOpening } from '@velmora/core/platform/platform-interfaces';
import { atPress } from '@velmora/core/web/press/at-press';
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import type { Toast } from '@velmora/core/workspace/toast';

export interface TestFormParts {
  http: HttpClient;
  linkOpening: LinkOpening;
  clipboard: Clipboard;
  showToast(toast: Toast): void;
}

/** Returns the function that opens the test address of a form when the site is ready to receive it. */
export function makeTestFormOpening({ http, linkOpening, clipboard, showToast }: TestFormParts) {
  return async ({ id, test_url: address }: { id: string; test_url: string }): Promise<void> => {
    const press = atPress();
    let seconds: number;
    try {
      ({ seconds } = (await call(http, runEndpoints.listenToForm, { params: { form: id } })).data);
    } catch (error) {
      showToast({ title: serverMessage(error, '測試表單打不開，請再試一次。'), tone: 'warning' });
      return;
    }
    const words = `測試表單會等 ${seconds} 秒，收到一次填寫就會執行。`;
    const open = () => linkOpening.open(address);
    if (!press.isStillWaiting()) return void press.ifStillWaiting(open, { title: words, label: '開啟表單' });
    await open();
    // Also shown if no window could be opened, because the person can copy the address.
    showToast({
      title: words,
      action: { label: '複製網址', run: () => void clipboard.writeText(address) },
    });
  };
}
