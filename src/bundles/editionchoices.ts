// Fields of the handler edition with choices of their own.
import '../controls/selectoptions';
import '../controls/slider';
import '../variants/edition/boxes';
