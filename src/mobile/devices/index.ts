// What phone pages have of the phone. Only pages with such a field load it.
import './call';
import './capture';
import './contacts';
import './map';
import './place';
import './position';
import './qrcode';
import './scan';
import './signature';
import { fillControls } from '../texts';

export { calls } from '../../kit/calls';

fillControls(); // the language may have been there before
