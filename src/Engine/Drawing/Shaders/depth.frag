// The sun only wants to know how far it shines.
void main() { }
