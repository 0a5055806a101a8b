// What grids and lists ask before they read. Nothing is kept on the device: they are always online, and every read goes to the server.
import { createTable } from './registry';

export const cacheData = createTable({ loadCache: () => false });
Object.assign(window, { cacheData });
