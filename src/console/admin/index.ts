// The administration pages of the console. Their markup, and that of a server's own pages, calls these tables by name.
import { coldef } from './coldef';
import { database } from './database';
import './enter';
import { font } from './font';
import { global } from './global';
import { log } from './log';
import { message } from './message';
import { recordLock } from './recordLock';
import { security } from './security';
import './ticking';

Object.assign(globalThis, { database, global, coldef, log, recordLock, message, font, security });
