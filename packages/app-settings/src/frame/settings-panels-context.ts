import type { SettingsTab } from '@velmora/core/settings/settings-tabs';
import { type ComponentType, createContext, useContext } from 'react';

export type SettingsPanels = Partial<Record<SettingsTab, ComponentType>>;

/**
 * Panels that belong to other apps, provided by the client. Each must be created only once, because it would otherwise
 * lose its state.
 */
export const SettingsPanelsContext = createContext<SettingsPanels>({});

export const useSettingsPanel = (tab: SettingsTab) => useContext(SettingsPanelsContext)[tab];
