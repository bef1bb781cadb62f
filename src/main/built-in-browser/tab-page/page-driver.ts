import { createListeners } from '@velmora/core/async/listeners';
import type { ChromeTabLayers } from './chrome-tab-layers';
import type { ChromeTabSession } from './chrome-tab-session';
import type { HeldSecrets } from './held-secrets';
import { NOTE_PRINTING } from './page-holdups';

/** What the agent has read of a control. An act is refused unless it finds the same. */
export interface ReadControl {
  /** Its role and its name, and the texts around it. */
  readonly text: string;
  /** The `backendNodeId` of its row's element. */
  readonly rowId: number | undefined;
  /** What tells it apart: the words of its row, its numbers too, or also what stands beside the row. */
  readonly knownBy: 'words' | 'numbers' | 'neighbours';
}

/**
 * Connects acts, reads and the cursor with one tab's page. It never turns on the `Runtime` domain, which a website
 * can detect.
 */
export interface PageDriver extends ChromeTabLayers {
  readonly mainFrameId: string;
  readonly heldSecrets: HeldSecrets;
  send<Result = unknown>(method: string, params?: object): Promise<Result>;
  /**
   * Makes the page count as focused or not, wherever the person works. Without the focus, a tab behind another one
   * draws no frames, and Chrome holds mouse events back until the next frame. But a focused page may also read the
   * clipboard at any time, if the person has ever allowed it.
   */
  setFocused(enabled: boolean): Promise<unknown>;
  /**
   * Returns the reference ("e1", "e2", …) by which the agent names an element. It is valid until the document changes,
   * and an act refuses it once the element is no longer what the agent has `read`. The element then gets a new one, since
   * the agent may remember whose row the old one was.
   */
  refFor(backendNodeId: number, frameId: string | undefined, read: ReadControl): string;
  nodeOf(ref: string): number | undefined;
  /** Undefined for an element of the main frame. */
  frameOf(ref: string): string | undefined;
  /** What the agent last read of the element. */
  readingOf(ref: string): ReadControl | undefined;
  /** A number that changes with each new document of the main frame. */
  documentNumber(): number;
  /** Must be called when the main frame has loaded a new document. */
  pageChanged(): void;
  onPageChanged(listener: () => void): () => void;
  viewResized(): void;
  onViewResized(listener: () => void): () => void;
  close(): void;
}

export function createPageDriver(
  session: ChromeTabSession,
  layers: ChromeTabLayers,
  mainFrameId: string,
  heldSecrets: HeldSecrets,
): PageDriver {
  const elements = new Map<
    string,
    { backendNodeId: number; frameId: string | undefined; read: ReadControl }
  >();
  const refs = new Map<number, string>();
  const pageChanges = createListeners();
  const viewResizes = createListeners();
  /** Never reset, so that a reference from an earlier page cannot name an element of a later one. */
  let lastRefNumber = 0;
  let documentNumber = 0;
  let enabling: Promise<void> | null = null;

  function forgetReferences(): void {
    elements.clear();
    refs.clear();
  }

  async function enableDomains(): Promise<void> {
    await session.sendCommand('Accessibility.enable');
    await session.sendCommand('DOM.enable');
    await session.sendCommand('Page.addScriptToEvaluateOnNewDocument', NOTE_PRINTING);
  }

  session.onDetach(() => {
    enabling = null;
    forgetReferences();
  });

  return {
    ...layers,
    mainFrameId,
    heldSecrets,
    async send<Result>(method: string, params?: object) {
      enabling ??= enableDomains().catch((error: unknown) => {
        enabling = null;
        throw error;
      });
      await enabling;
      return session.sendCommand<Result>(method, params);
    },
    setFocused: (enabled) => session.inSession('Emulation.setFocusEmulationEnabled', { enabled }),
    refFor(backendNodeId, frameId, read) {
      const last = refs.get(backendNodeId);
      const ref = last && elements.get(last)?.read.text === read.text ? last : `e${++lastRefNumber}`;
      refs.set(backendNodeId, ref);
      elements.set(ref, { backendNodeId, frameId, read });
      return ref;
    },
    nodeOf: (ref) => elements.get(ref)?.backendNodeId,
    frameOf: (ref) => elements.get(ref)?.frameId,
    readingOf: (ref) => elements.get(ref)?.read,
    documentNumber: () => documentNumber,
    pageChanged() {
      documentNumber++;
      forgetReferences();
      pageChanges.tell();
    },
    onPageChanged: pageChanges.on,
    viewResized: viewResizes.tell,
    onViewResized: viewResizes.on,
    close() {
      forgetReferences();
      void layers.dropLayers();
      session.close();
    },
  };
}
