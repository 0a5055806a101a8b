// What desktop data pages load beside their kit.
import $ from 'jquery';
import '../desktop/helpers';
import '../desktop/messages';
import '../desktop/wire';
import '../desktop/formats';
import '../desktop/lookups';
import '../desktop/printing';
import '../desktop/report';
import { startPage } from '../desktop/startup';

$(startPage);
