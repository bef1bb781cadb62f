/*
 * Turns one page's debugging-protocol events into listeners, and gives the program two ways into a
 * frame: text for the page's default script context, and function calls into the separate world
 * named `DESK_WORLD`. Two maps hold the state, frames by frame id and script contexts by context
 * id, and only session events change them. A frame is resolved to its context at each send, so a
 * later document gets its own messages. All handlers are registered before the protocol is
 * enabled, and the page continues only after the scripts and bindings are requested.
 */
import { createListeners, type Listeners } from '@velmora/core/async/listeners';
import {
  DESK_IN,
  DESK_OUT,
  DESK_WORLD,
  type Desk,
  type DeskReport,
  type PageStart,
  WIRE_IN,
  WIRE_OUT,
  viewOfFrameName,
} from '../../../shared/stand-in/desk';
import { isOfStandIn, PAGE_ORIGIN } from './addresses';
import type { Session } from './protocol';

/** The browser compiles an argument as a script, and a long one blocks the page. So a message is sent in pieces. */
const TEXT_PIECES = /.{1,32000}/gsu;

/** The browser's page for one window, with the frames inside it. */
export interface Tab {
  readonly session: Session;
  readonly topFrame: string;
  /** Returns the frame of a view. Undefined until its document has loaded. */
  frameOfView(id: number): string | undefined;
  /**
   * Undefined for an unknown frame, and for one whose name does not belong to a view.
   */
  viewOfFrame(frameId: string): number | undefined;
  /**
   * Returns an empty string for an unknown frame. The fragment is part of the address.
   */
  addressOf(frameId: string): string;

  /** Sends text to a frame's bridge. If the document is gone meanwhile, the text is lost. */
  sendText(frameId: string, text: string): void;
  /**
   * Calls a function of the stand-in's own script in a frame. Fails if the document is gone before it has returned.
   */
  desk<Call extends keyof Desk>(
    frameId: string,
    call: Call,
    ...given: Parameters<Desk[Call]>
  ): Promise<Awaited<ReturnType<Desk[Call]>>>;

  /**
   * `reply` is tied to the script context that sent the text, so it never reaches a later document
   * in the same frame.
   */
  readonly textReceived: Listeners<[frameId: string, text: string, reply: (text: string) => void]>;
  readonly reported: Listeners<[frameId: string, report: DeskReport]>;
  readonly navigationStarted: Listeners<[frameId: string, sameDocument: boolean]>;
  /**
   * `failedAddress` is set when the browser shows its error page because the address could not be
   * reached.
   */
  readonly newDocument: Listeners<[frameId: string, failedAddress: string | undefined]>;
  readonly movedInside: Listeners<[frameId: string]>;
  readonly loaded: Listeners<[frameId: string]>;
  readonly loadingStopped: Listeners<[frameId: string]>;
}

/**
 * An entry describes the frame's current document and is replaced by each new one. `loaderId`
 * tells that document's events from those of its predecessor.
 */
interface Frame {
  address: string;
  loaderId: string;
  viewId: number | undefined;
}

interface Context {
  /**
   * Context events and binding calls carry this short id, so it is the key of the map. Calls into
   * the page use `uniqueId`.
   */
  id: number;
  uniqueId: string;
  name: string;
  auxData: { isDefault: boolean; frameId: string };
}

/** Attaches to a page that waits at an empty document, and lets it continue once every script is installed. */
export async function openTab(
  session: Session,
  topFrame: string,
  script: string,
  start: Omit<PageStart, 'world' | 'origin'>,
): Promise<Tab> {
  const frames = new Map<string, Frame>();
  const contexts = new Map<number, Context>();
  const tab: Tab = {
    session,
    topFrame,
    frameOfView: (id) => [...frames].find(([, frame]) => frame.viewId === id)?.[0],
    viewOfFrame: (frameId) => frames.get(frameId)?.viewId,
    addressOf: (frameId) => frames.get(frameId)?.address ?? '',
    sendText(frameId, text) {
      const context = contextOf(frameId, (entry) => entry.auxData.isDefault);
      if (context) sendTo(context, text);
    },
    async desk(frameId, call, ...given) {
      const context = contextOf(frameId, (entry) => entry.name === DESK_WORLD);
      if (!context) throw new Error(`There is no page to ${call} on.`);
      const { result, exceptionDetails } = await session.send<{
        result: { value: never };
        exceptionDetails?: { exception?: { description?: string } };
      }>('Runtime.callFunctionOn', {
        functionDeclaration: `(call, given) => ${DESK_IN}[call](...given)`,
        // A new process uses the same short ids again, so one of those could name another page.
        uniqueContextId: context.uniqueId,
        arguments: [{ value: call }, { value: given }],
        awaitPromise: true,
        returnByValue: true,
      });
      // An error thrown in the page arrives as a normal response with `exceptionDetails`. Without
      // this line it would look like a result.
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? `${call} failed`);
      return result.value;
    },
    textReceived: createListeners(),
    reported: createListeners(),
    navigationStarted: createListeners(),
    newDocument: createListeners(),
    movedInside: createListeners(),
    loaded: createListeners(),
    loadingStopped: createListeners(),
  };

  function contextOf(frameId: string, fits: (context: Context) => boolean): Context | undefined {
    return [...contexts.values()].find((context) => context.auxData.frameId === frameId && fits(context));
  }

  function sendTo(context: Context, text: string): void {
    // The pattern counts whole code points, so no surrogate pair is split, and it also matches
    // line breaks. A text of 70,000 characters becomes pieces of 32,000, 32,000 and 6,000, with
    // `goesOn` true, true and false. Empty text gives no pieces, so nothing is sent.
    const pieces = text.match(TEXT_PIECES) ?? [];
    pieces.forEach((piece, index) => {
      session
        .send('Runtime.callFunctionOn', {
          functionDeclaration: `(text, goesOn) => { globalThis.${WIRE_IN}?.(text, goesOn) }`,
          uniqueContextId: context.uniqueId,
          arguments: [{ value: piece }, { value: index < pieces.length - 1 }],
        })
        .catch(() => undefined);
    });
  }

  const isProgramPage = (frameId: string) => {
    const frame = frames.get(frameId);
    return frame !== undefined && !isOfStandIn(frame.address);
  };

  session.on<{ context: Context }>('Runtime.executionContextCreated', ({ context }) =>
    contexts.set(context.id, context),
  );
  session.on<{ executionContextId: number }>('Runtime.executionContextDestroyed', ({ executionContextId }) =>
    contexts.delete(executionContextId),
  );
  session.on('Runtime.executionContextsCleared', () => contexts.clear());
  session.on<{ name: string; payload: string; executionContextId: number }>(
    'Runtime.bindingCalled',
    ({ name, payload, executionContextId }) => {
      const context = contexts.get(executionContextId);
      if (!context || !isProgramPage(context.auxData.frameId)) return;
      const { frameId, isDefault } = context.auxData;
      // `DESK_OUT` is added to the desk's world alone. `WIRE_OUT` is added without a world name
      // and so exists in every context, which is why text from any but the default one is ignored
      // here.
      if (name === DESK_OUT) tab.reported.tell(frameId, JSON.parse(payload) as DeskReport);
      else if (isDefault) tab.textReceived.tell(frameId, payload, (text) => sendTo(context, text));
    },
  );

  interface FrameNavigated {
    frame: {
      id: string;
      name?: string;
      url: string;
      urlFragment?: string;
      loaderId: string;
      unreachableUrl?: string;
    };
  }
  session.on<FrameNavigated>('Page.frameNavigated', ({ frame }) => {
    // A new top document takes all its child frames with it. This must come before the new entry
    // is stored, or it would erase that too.
    if (frame.id === topFrame) frames.clear();
    frames.set(frame.id, {
      address: frame.url + (frame.urlFragment ?? ''),
      loaderId: frame.loaderId,
      viewId: viewOfFrameName(frame.name ?? '')?.id,
    });
    // Reads the entry stored just above, so the new address decides. A failed load is told
    // whatever the address.
    if (frame.unreachableUrl || isProgramPage(frame.id)) {
      tab.newDocument.tell(frame.id, frame.unreachableUrl);
    }
  });
  session.on<{ frameId: string }>('Page.frameDetached', ({ frameId }) => frames.delete(frameId));
  session.on<{ frameId: string; url: string }>('Page.navigatedWithinDocument', ({ frameId, url }) => {
    const frame = frames.get(frameId);
    if (!frame) return;
    // Changed before the listeners are told, so that `addressOf` already gives them the new
    // address.
    frame.address = url;
    tab.navigationStarted.tell(frameId, true);
    tab.movedInside.tell(frameId);
  });
  session.on<{ frameId: string; navigationType: string }>(
    'Page.frameStartedNavigating',
    ({ frameId, navigationType }) => {
      const isInside = navigationType === 'sameDocument' || navigationType === 'historySameDocument';
      // Moves inside a document are told by the handler above, and would be reported twice here.
      // The frame still has its old entry, so the test concerns the document being left.
      if (!isInside && isProgramPage(frameId)) tab.navigationStarted.tell(frameId, false);
    },
  );
  session.on<{ frameId: string; loaderId: string; name: string }>(
    'Page.lifecycleEvent',
    ({ frameId, loaderId, name }) => {
      // A late event of a document that has been replaced carries another `loaderId` and is
      // ignored.
      const isCurrent = frames.get(frameId)?.loaderId === loaderId;
      if (name === 'load' && isCurrent && isProgramPage(frameId)) tab.loaded.tell(frameId);
    },
  );
  session.on<{ frameId: string }>('Page.frameStoppedLoading', ({ frameId }) => {
    if (isProgramPage(frameId)) tab.loadingStopped.tell(frameId);
  });

  const sourceFor = (world: PageStart['world']) => {
    const given: PageStart = { ...start, world, origin: PAGE_ORIGIN };
    // The line break after the script ends a line comment on its last line, which would otherwise
    // swallow the closing brackets.
    return `((exports, module, pageStart) => {${script}\n})({}, {}, ${JSON.stringify(given)});`;
  };
  // The commands are issued together, in this order. The one that lets the page run comes last,
  // because a document that started earlier would miss the scripts. If one fails, `openTab` fails.
  await Promise.all([
    session.send('Page.enable'),
    session.send('Runtime.enable'),
    session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
    session.send('Runtime.addBinding', { name: WIRE_OUT }),
    session.send('Runtime.addBinding', { name: DESK_OUT, executionContextName: DESK_WORLD }),
    session.send('Page.addScriptToEvaluateOnNewDocument', { source: sourceFor('bridge') }),
    session.send('Page.addScriptToEvaluateOnNewDocument', {
      source: sourceFor('desk'),
      worldName: DESK_WORLD,
    }),
    session.send('Runtime.runIfWaitingForDebugger'),
  ]);
  return tab;
}
