// Fields of the alternate style that show their choices.
import '../controls/selectoptions';
