// Comes before the edition's device fields. It has nothing of its own: what they share with the workflow client comes here where that is not.
export {};
