// Fields that the phone fills.
import '../controls/geolocation';
import '../controls/scan';
import '../controls/capture';
import '../controls/call';
