import type { SettingsTab } from '@velmora/core/settings/settings-tabs';
import { type ComponentType, createContext, useContext } from 'react';

export type SettingsPanels = Partial<Record<SettingsTab, ComponentType>>;

/** Panels that belong to other apps, handed in by the client. Each is made once, or it would lose its state. */
export const SettingsPanelsContext = createContext<SettingsPanels>({});

export const useSettingsPanel = (tab: SettingsTab) => useContext(SettingsPanelsContext)[tab];
