// What the handler edition has of the phone: fields that it fills, places, and push messages. One script, since all of it stands on the port.
import './devices';
import '../controls/geomap';
import '../variants/edition/devices';
import '../variants/edition/place';
import '../variants/edition/messages';
