// Fields with choices of their own.
import '../controls/selectoptions';
import '../controls/dateselect';
import '../controls/slider';
import '../controls/multiinput';
import '../controls/timebox';
