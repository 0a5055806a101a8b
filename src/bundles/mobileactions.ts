// The pages made for phones that send a workflow item on.
import '../mobile/flow/page';
