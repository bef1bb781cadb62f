import { defineFeature } from '../../kit/feature';
import { aiAgentStreams } from './streams';

export default defineFeature({ streams: aiAgentStreams });
