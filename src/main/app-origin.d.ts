/** The origin of every page of the program. */
export declare const APP_ORIGIN = 'app://velmora';
/** What every Program Window opens. */
export declare const START_ADDRESS = 'app://velmora/ai-agent';
/**
 * Whether an address lies in the program's own origin. Compared by its parts: the runtime gives the origin "null"
 * to every address of such a scheme, and to a `data:` address as well.
 */
export declare function isOwnAddress(address: string): boolean;
export declare function isWebAddress(address: string): boolean;
