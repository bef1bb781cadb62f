import { defineFeature } from '../../kit/feature';
import { speechRoutes } from './routes';

declare module '../../kit/feature' {
  interface SiteRows {
    /** The id of a row is that of its person. */
    voiceSettings: { id: string; source: string; voice: string; speed: string };
  }
}

export default defineFeature({
  routes: speechRoutes,
  seeds: {
    /** Turns on the microphone and 朗讀 in everybody's AI chat. */
    speech: {
      plant({ tables }) {
        for (const { id, features } of tables.people.all())
          tables.people.patch(id, { features: [...features, 'chat-speech'] });
      },
    },
  },
});
