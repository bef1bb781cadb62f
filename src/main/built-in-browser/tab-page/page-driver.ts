import { createListeners } from '@velmora/core/async/listeners';
import type { ControlPlace } from '../page-reading/control-place';
import type { ChromeTabLayers } from './chrome-tab-layers';
import type { ChromeTabSession } from './chrome-tab-session';
import type { HeldSecrets } from './held-secrets';
import { NOTE_PRINTING } from './page-holdups';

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
   * and an act refuses it once the element no longer stands in its `place` among the texts of the page.
   */
  refFor(backendNodeId: number, frameId: string | undefined, place: ControlPlace): string;
  nodeOf(ref: string): number | undefined;
  /** Undefined for an element of the main frame. */
  frameOf(ref: string): string | undefined;
  /** Where the element stood when the agent last read it. */
  placeOf(ref: string): ControlPlace | undefined;
  /** The references refused since the last act that was carried out, each with the place that the agent had read. */
  readonly refusals: Map<string, ControlPlace>;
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
    { backendNodeId: number; frameId: string | undefined; place: ControlPlace }
  >();
  const refs = new Map<number, string>();
  const refusals = new Map<string, ControlPlace>();
  const pageChanges = createListeners();
  const viewResizes = createListeners();
  /** Never reset, so that a reference from an earlier page cannot name an element of a later one. */
  let lastRefNumber = 0;
  let documentNumber = 0;
  let enabling: Promise<void> | null = null;

  function forgetReferences(): void {
    elements.clear();
    refs.clear();
    refusals.clear();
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
    refFor(backendNodeId, frameId, place) {
      const ref = refs.get(backendNodeId) ?? `e${++lastRefNumber}`;
      refs.set(backendNodeId, ref);
      elements.set(ref, { backendNodeId, frameId, place });
      return ref;
    },
    nodeOf: (ref) => elements.get(ref)?.backendNodeId,
    frameOf: (ref) => elements.get(ref)?.frameId,
    placeOf: (ref) => elements.get(ref)?.place,
    refusals,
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
