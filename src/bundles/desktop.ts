// What desktop data pages load beside their kit.
import $ from 'jquery';
import { startPage } from '../desktop/startup';

$(startPage);
