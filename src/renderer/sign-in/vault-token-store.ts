/*
 * Converts between a token set and the vault's text, and treats anything that is not a complete
 * set as signed out.
 */
import { parsedJson } from '@velmora/core/json/parsed-json';
import { isTokenSet, type TokenStore } from '@velmora/core/sign-in/token-source';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/** Stores the sign-in as one text in the main process's encrypted vault. */
export function createVaultTokenStore(vault: VelmoraDesktop['tokenVault']): TokenStore {
  return {
    async read() {
      const text = await vault.read();
      if (text === null) return null;
      const kept = parsedJson(text);
      if (isTokenSet(kept)) return kept;
      // Removes the unusable text, so the next read finds an empty vault and returns null straight
      // away.
      await vault.clear();
      return null;
    },
    write: (set) => vault.write(JSON.stringify(set)),
    clear: () => vault.clear(),
  };
}
