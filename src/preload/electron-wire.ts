/*
 * Implements the bridge's wire with Electron's IPC: questions are invoked and their answers
 * unwrapped, messages are sent one way, and events are subscribed to by channel.
 */
import { contextBridge, ipcRenderer } from 'electron';
import { type BridgeAnswer, type BridgeWire, valueOfBridgeAnswer } from '../shared/bridge-wire';

/** Connects the bridge scripts with the main process in Electron. */
export const electronWire: BridgeWire = {
  platform: process.platform,
  async ask(channel, value) {
    const answer: BridgeAnswer = await ipcRenderer.invoke(channel, value);
    return valueOfBridgeAnswer(answer);
  },
  tell: (channel, value) => ipcRenderer.send(channel, value),
  on(channel, listener) {
    // Keeps Electron's event object from the listener. `off` needs this same function to find the
    // subscription.
    const handle = (_event: unknown, value: unknown) => listener(value);
    ipcRenderer.on(channel, handle);
    return () => void ipcRenderer.off(channel, handle);
  },
  expose: (name, object) => contextBridge.exposeInMainWorld(name, object),
};
