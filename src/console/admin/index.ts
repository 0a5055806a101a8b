// The administration pages of the console. Their markup, and that of a server's own pages, calls these tables by name.
import './enter';
import { security } from './security';

Object.assign(globalThis, { security });
